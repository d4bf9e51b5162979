import { applyCallSnapshot, noteCallsListed, setCallSurface, startCall } from "@/entities/calls/changes";
import { parseCallSnapshot } from "@/entities/calls/snapshots";
import type { CallEntry } from "@/entities/calls/store";
import { chatsUserTopic, teamUserTopic } from "@/shared/lib/addresses/topics";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { id, kind, oneOf, record } from "@/shared/lib/wire/record";
import { createCallEventHandler } from "./createCallEventHandler";

const parsePlace = record({ threadId: id("thread_id") });

const parseCallMessage = record({
  threadId: id("thread_id"),
  streamId: id("stream_id"),
  message: kind(record({ type: oneOf("call")("type") }))("message"),
});

/** Whom others call into a call counts only there, where its own topic tells it. */
const CALL_EVENT = /^call_(?!invite)/;

/** Follows the calls of all chats, and learns after a join which calls run in streams. */
export function useUserCallEvents(teamId: string | null): void {
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  const shared = { teamId: teamId ?? "", token };
  // Both may have listed the calls before this page listened; only the second also told what has changed since.
  useTeamSocketTopic({
    ...shared,
    topic: teamUserTopic(),
    onMessage: (event) => {
      applyUserSnapshot(shared.teamId, "thread", event);
      // What was missed meanwhile may be over; the snapshot after the join tells what runs.
      const isNew = event.event === "user_thread_message_added" && !event.replay;
      if (isNew) noteStreamCall(shared.teamId, event.payload);
    },
  });
  useTeamSocketTopic({
    ...shared,
    topic: chatsUserTopic(),
    onMessage: (event) => {
      if (CALL_EVENT.test(event.event) && !applyUserSnapshot(shared.teamId, "chat", event)) {
        applyChatCallEvent(shared.teamId, event);
      }
    },
  });
}

/** Somebody calls in a stream. Who is there only the stream itself tells, which is heard as long as it has calls. */
function noteStreamCall(teamId: string, payload: unknown): void {
  const told = parseCallMessage(payload);
  if (!told) return;
  const { threadId, streamId } = told;
  startCall({ threadId, streamId, teamId, domain: "team", participants: [], force: true });
}

/** Both topics list all calls; each of them tells of its own ones that they are over. */
function applyUserSnapshot(
  teamId: string,
  surface: "chat" | "thread",
  { event, payload }: TopicEvent,
): boolean {
  const place = { teamId, domain: "team" } as const;
  const snapshot = event === "call_states_snapshot" ? parseCallSnapshot(payload, place) : null;
  if (snapshot?.scope !== "user") return false;
  // Not every service counts the events of chats, and 0 would be older than all that is known.
  const states = snapshot.states.map((state) => (state.streamId ? state : { ...state, callSeq: undefined }));
  applyCallSnapshot({ isInScope: (call) => surfaceOf(call) === surface, domain: "team", states });
  for (const state of states) setCallSurface(state, state.streamId ? "thread" : "chat");
  noteCallsListed(teamId);
  return true;
}

const surfaceOf = ({ surface, streamId }: CallEntry) => surface ?? (streamId ? "thread" : undefined);

function applyChatCallEvent(teamId: string, { event, topic, payload }: TopicEvent): void {
  const threadId = parsePlace(payload)?.threadId;
  if (threadId) {
    createCallEventHandler({ threadId, teamId, domain: "team" })({ event, payload });
    setCallSurface({ teamId, threadId }, "chat");
  } else {
    const payloadKeys = Object.keys(payload ?? {}).slice(0, 16);
    diagnosticsLog.realtime("chats_user_call_unrouted", { event, topic, payloadKeys });
  }
}
