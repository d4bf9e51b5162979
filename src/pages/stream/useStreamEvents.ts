import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { boardThreadsCache, parseThreadEvent } from "@/entities/streams/boardThreadsCache";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import { isStreamMembershipEvent, isStreamStatusEvent, useStreamTopics } from "@/entities/streams/realtime";
import { threadDetailsCache } from "@/entities/threads/cache";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { NO_HURRY } from "@/shared/lib/query/refetchSoon";
import { resyncActivity } from "@/shared/lib/realtime/resyncActivity";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord } from "@/shared/lib/wire/fields";

/** These may tell all that has changed. */
const THREAD_EVENTS = new Set(["thread_updated", "thread_message_added", "thread_message_updated"]);

/** After these only the service knows what the list looks like. Who is in a call its badge hears by itself. */
const LIST_EVENTS = new Set([
  "thread_created",
  "thread_removed",
  "created",
  "updated",
  "deleted",
  "call_started",
  "call_ended",
]);

interface StreamEventsOptions extends StreamKey {
  openThreadId: string | null;
  /** Whether a new message changes nothing but the chat's own row. */
  canPatch: (threadId: string) => boolean;
  onThreadRemoved: (threadId: string) => void;
}

const reportedShapes = new Set<string>();

/** Once for each shape, not for each event. */
function reportUnreadable(event: string, payload: unknown): void {
  const keys = Object.keys(asRecord(payload) ?? {}).sort();
  const shape = `${event}:${asRecord(payload) ? keys.join() : typeof payload}`;
  if (reportedShapes.has(shape)) return;
  reportedShapes.add(shape);
  const message = `Unreadable payload of ${event}`;
  telemetry.addBreadcrumb({ category: "realtime", level: "warning", message, data: { keys } });
}

/** Keeps the stream and its chats true while its page is open. */
export function useStreamEvents({
  teamId,
  streamId,
  openThreadId,
  canPatch,
  onThreadRemoved,
}: StreamEventsOptions): void {
  const client = useQueryClient();
  const stream = { teamId, streamId };

  /** Whether the lists show now what the event told. */
  function isApplied(event: string, payload: unknown): boolean {
    const { boardThreadUpdated, boardThreadMessageAdded } = boardThreadsCache.events;
    const threadId = parseThreadEvent(payload)?.threadId;
    if (threadId && event !== "thread_updated" && !canPatch(threadId)) return false;
    const outcome =
      event === "thread_updated"
        ? boardThreadUpdated(payload)
        : boardThreadMessageAdded(client, stream, payload);
    if (!outcome.applied && outcome.reason === "unparseable") reportUnreadable(event, payload);
    return outcome.applied;
  }

  function onMessage({ event, payload }: TopicEvent) {
    if (event === "stream_updated") {
      streamCache.applyStreamUpdatedPayload(client, stream, payload);
      if (openThreadId) {
        const thread = { teamId, threadId: openThreadId };
        threadDetailsCache.refetchSoon(client, thread, NO_HURRY);
      }
    }
    if (event === "stream_updated" || event === "stream_deleted") {
      // Told are only the name and the picture, not that the stream is gone or some chats are closed to the viewer now.
      streamCache.refetchStreamWithDependentsSoon(client, stream);
    } else if (isStreamStatusEvent(event) || isStreamMembershipEvent(event)) {
      streamCache.refetchStreamSoon(client, stream);
    }
    if (event === "thread_removed") {
      const threadId = parseThreadEvent(payload)?.threadId;
      if (threadId) onThreadRemoved(threadId);
    }
    // The chats of a status that is gone have another one now.
    const isChanged = LIST_EVENTS.has(event) || isStreamStatusEvent(event);
    if (isChanged || (THREAD_EVENTS.has(event) && !isApplied(event, payload))) {
      boardThreadsCache.refetchStreamSoon(client, stream);
    }
  }

  const token = useTeamTokenQuery(teamId).data;
  const { rejoinVersion } = useStreamTopics({ teamId, token, streamId, subtype: "kanban", onMessage });
  const resync = useEffectEvent(() => {
    streamCache.refetchStreamSoon(client, stream);
    const queryKey = boardThreadsCache.keys.listPrefix({ ...stream, view: "kanban" });
    void resyncActivity.run(() => client.invalidateQueries({ queryKey }));
  });
  useEffect(() => {
    if (rejoinVersion > 0) resync();
  }, [rejoinVersion]);
}
