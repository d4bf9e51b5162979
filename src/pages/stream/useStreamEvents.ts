import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { boardThreadsCache, parseThreadEvent } from "@/entities/streams/boardThreadsCache";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import { isStreamMembershipEvent, isStreamStatusEvent, useStreamTopics } from "@/entities/streams/realtime";
import { threadDetailsCache } from "@/entities/threads/cache";
import { resyncActivity } from "@/shared/lib/realtime/resyncActivity";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";

/** These may tell all that has changed. */
const THREAD_EVENTS = new Set(["thread_updated", "thread_message_added", "thread_message_updated"]);

/** After these only the service knows what the list looks like. Who is in a call its badge hears by itself. */
const LIST_EVENTS = new Set([
  "thread_created",
  "stream_updated",
  "stream_deleted",
  "call_started",
  "call_ended",
]);

interface StreamEventsOptions extends StreamKey {
  view: "chats" | "kanban";
  openThreadId: string | null;
  /** Whether a new message changes nothing but the chat's own row. */
  canPatch: (threadId: string) => boolean;
  onThreadRemoved: (threadId: string) => void;
}

/** Keeps the chats of a stream's page true while it is open. */
export function useStreamEvents({
  teamId,
  streamId,
  view,
  openThreadId,
  canPatch,
  onThreadRemoved,
}: StreamEventsOptions): void {
  const client = useQueryClient();
  const stream = { teamId, streamId };

  function isApplied(event: string, payload: unknown, threadId: string): boolean {
    const { boardThreadUpdated, boardThreadMessageAdded } = boardThreadsCache.events;
    if (event === "thread_updated") return boardThreadUpdated(payload).applied;
    return canPatch(threadId) && boardThreadMessageAdded(client, stream, payload).applied;
  }

  function onMessage({ event, payload }: TopicEvent) {
    const threadId = parseThreadEvent(payload)?.threadId;
    if (event === "stream_updated") {
      streamCache.applyStreamUpdatedPayload(client, stream, payload);
      // Changed fields have no event of their own, and this one tells only of the name and the picture.
      streamCache.events.customFieldsUpdated(client, stream);
      if (openThreadId) {
        const thread = { teamId, threadId: openThreadId };
        threadDetailsCache.invalidate(client, thread, { throttle: "long" });
      }
    }
    // Whoever reads the stream itself learns only from the service that it is gone.
    if (event === "stream_deleted") streamCache.invalidateStream(client, stream);
    if (isStreamStatusEvent(event) || isStreamMembershipEvent(event)) {
      streamCache.invalidateStream(client, stream);
      // The chats of a status that is gone have another one now.
      if (view === "kanban" && isStreamStatusEvent(event)) boardThreadsCache.invalidateStream(client, stream);
    } else if (event === "thread_removed" && threadId) {
      onThreadRemoved(threadId);
      boardThreadsCache.invalidateStream(client, stream);
    } else if (THREAD_EVENTS.has(event) && threadId) {
      if (!isApplied(event, payload, threadId)) boardThreadsCache.invalidateStream(client, stream);
    } else if (LIST_EVENTS.has(event)) boardThreadsCache.invalidateStream(client, stream);
  }

  const token = useTeamTokenQuery(teamId).data;
  const subtype = view === "chats" ? "chat" : view;
  const { rejoinVersion } = useStreamTopics({ teamId, token, streamId, subtype, onMessage });
  const resync = useEffectEvent(() => {
    const queryKey = boardThreadsCache.keys.listPrefix({ ...stream, view });
    void resyncActivity.run(() => client.invalidateQueries({ queryKey }));
  });
  useEffect(() => {
    if (rejoinVersion > 0) resync();
  }, [rejoinVersion]);
}
