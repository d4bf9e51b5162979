/*
 * Keeps what the client knows of a bridge in step with the events of its socket topic.
 * `useBridgeTopic` listens to the topic and turns frames into events; `useBridgeRealtime` passes
 * them to `applyBridgeEvent`. What an event itself carries is written straight to the caches and
 * stores, while changes to the dialog list lead to a delayed refetch. A resync fetches both the
 * bridge and its dialogs, to make up for events that were not heard.
 */
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useRef } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { tellBridge, tellBridgeDialog } from "@/entities/team-overview/counts";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { PushResult } from "@/shared/lib/realtime/topicEvents";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import type { MemberId } from "@/shared/lib/wire/ids";
import { bridgeCache, forgetKeptDialog } from "./cache";
import {
  type BridgeTopicEvent,
  bridgeMessagesTopic,
  parseBridgePeerRead,
  parseBridgeTopicEvent,
} from "./events";
import { useBridgePeerReadStore } from "./stores";
import { useBridgeThinkingStore } from "./thinkingStore";

const AFTER_MESSAGE_MS = 500;
const AFTER_THINKING_MS = 1000;

/** Hears everything that happens in the dialogs of a bridge. */
export function useBridgeTopic({
  bridgeId,
  onEvent,
}: {
  bridgeId: string | null;
  onEvent(event: BridgeTopicEvent): void;
}) {
  const teamId = useActiveWorkspaceId() ?? "";
  const topic = bridgeId && bridgeMessagesTopic(bridgeId);
  const { isTopicReady, joinCount, pushEvent } = useTeamSocketTopic({
    teamId,
    topic,
    token: useTeamTokenQuery(teamId || undefined).data,
    enabled: Boolean(bridgeId),
    onMessage(frame) {
      // Frames that don't parse into an event are dropped here, so `onEvent` needn't handle null.
      const event = bridgeId && parseBridgeTopicEvent(bridgeId, frame);
      if (event) onEvent(event);
    },
  });
  /** Null when there is nothing to tell. */
  const pushRead = useCallback(
    async (messageIds: readonly (string | null | undefined)[]): Promise<PushResult | null> => {
      // Null, undefined and empty ids fall out: [null, "a"] pushes ["a"], and [null] pushes
      // nothing and gives null.
      const ids = messageIds.filter(Boolean);
      return topic && ids.length > 0 ? pushEvent(topic, "message_read", { ids }) : null;
    },
    [topic, pushEvent],
  );
  return { pushRead, isTopicReady, joinCount };
}

interface Hearing {
  teamId: string;
  bridge: { id: string; mutedUntil?: number | null };
  viewerId: MemberId | null;
  /** Somebody outside has written. */
  onHeard(message: ThreadMessage): void;
  /** The list of dialogs is outdated in so many ms. */
  refreshDialogs(delayMs: number): void;
}

function applyBridgeEvent(
  client: QueryClient,
  event: BridgeTopicEvent,
  { teamId, bridge, viewerId, onHeard, refreshDialogs }: Hearing,
): void {
  const { kind, dialogId, dialogKey, message, authorId, installation } = event;
  // This concerns the bridge as a whole, so it returns before the steps for dialogs.
  if (kind === "installation_changed") {
    if (installation) bridgeCache.setInstallationState(client, bridge.id, installation);
    // Only an explicit false refetches the dialogs; a missing installation doesn't count as
    // running again.
    if (installation?.isStopped === false) refreshDialogs(AFTER_MESSAGE_MS);
    return;
  }
  if (kind === "peer_read") {
    const read = parseBridgePeerRead(event.payload);
    // Kept in a store of its own, so a peer's reading causes no refetch.
    if (read) useBridgePeerReadStore.getState().setPeerRead(bridge.id, read.dialogId, read);
    return;
  }

  const { clearPhase, setPhase } = useBridgeThinkingStore.getState();
  // Without the null check, an event with no author would count as the viewer's own while the
  // viewer is still unknown.
  const isOwn = authorId !== null && authorId === viewerId;
  const isMessage = kind === "message_added" || kind === "message_updated" || kind === "message_removed";
  if (dialogKey) {
    // Epoch ms. With `mutedUntil` 2000 the bridge is muted at 1999 and no longer at 2000; null or
    // absent counts as 0, not muted.
    const isMuted = (bridge.mutedUntil ?? 0) > Date.now();
    if (kind === "message_added" && message && !isOwn && !isMuted) onHeard(message);
    if (kind === "thinking_started") setPhase(dialogKey, event.phaseText);
    // A message from somebody else ends the phase even if no stop is heard. The viewer's own
    // message leaves it standing.
    if (kind === "thinking_stopped" || (isMessage && !isOwn)) clearPhase(dialogKey);
  }
  if (kind === "message_added" && dialogId && message) {
    // The service counts for the viewer only what others write.
    const moved = { activeAt: message.createdAt };
    // Only the time of activity moves here, also for the viewer's own messages; no unread count is
    // touched.
    tellBridge(client, { teamId }, bridge.id, moved);
    tellBridgeDialog({ teamId }, { bridgeId: bridge.id, dialogId }, moved);
  }
  if (kind === "dialog_removed" && dialogKey) forgetKeptDialog(client, teamId, dialogKey);
  if (isMessage || kind === "dialogs_changed" || kind === "dialog_removed") refreshDialogs(AFTER_MESSAGE_MS);
  if (kind === "thinking_stopped") refreshDialogs(AFTER_THINKING_MS);
}

/** Keeps what is known of a bridge true while the workspace is shown. `onHeard` is for the sound. */
export function useBridgeRealtime(bridge: Hearing["bridge"], onHeard: Hearing["onHeard"]): void {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId() ?? "";
  const viewerId = useViewerIn(teamId);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Each call replaces the one that waits, so a burst of events ends in one fetch and the last
  // delay counts. A message at 0 ms plans a fetch for 500; `thinking_stopped` at 300 moves it to
  // 1300.
  const refreshDialogs = (delayMs: number) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => void bridgeCache.refetchDialogsNow(client, bridge.id), delayMs);
  };
  const { joinCount } = useBridgeTopic({
    bridgeId: bridge.id,
    onEvent: (event) =>
      applyBridgeEvent(client, event, { teamId, bridge, viewerId, onHeard, refreshDialogs }),
  });
  // With no dependencies this cleanup runs at unmount, so a waiting refetch doesn't fire after the
  // hook is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  useRejoinResync({
    joinCount,
    // Something may have happened since the bridge was loaded, or on a socket before this one.
    forceInitialResync: true,
    resync() {
      // Nobody is told that this goes on: it does so at each start.
      void bridgeCache.refetchDialogsNow(client, bridge.id);
      // The bridge is fetched as well as its dialogs, since a change of its installation may also
      // have gone unheard.
      void bridgeCache.refetchBridgeNow(client, bridge.id);
    },
  });
}
