import { applyCallSnapshot, setCallSurface } from "@/entities/calls/changes";
import { parseCallSnapshot } from "@/entities/calls/snapshots";
import { streamTopic } from "@/shared/lib/addresses/topics";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord } from "@/shared/lib/wire/fields";
import { id, record } from "@/shared/lib/wire/record";
import { createCallEventHandler } from "./createCallEventHandler";

export interface StreamCallsOptions {
  teamId: string | null;
  streamId: string;
  /** Whose page shows the calls. */
  surface: "chat" | "thread";
}

const parsePlace = record({ threadId: id("thread_id"), streamId: id("stream_id") });

/** A stream tells who is in the calls of its threads; what else happens there is told on the thread's own topic. */
const STREAM_EVENT = /^call_(started|ended|(user|agent|channel|digital_user)_(joined|left))$/;

/** Follows the calls of a stream's threads, whether or not one of them is open. */
export function useStreamCallEvents({ teamId, streamId, surface }: StreamCallsOptions): void {
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    topic: streamTopic(streamId),
    traits: { isToldByJoin: true },
    onMessage: (event) => applyStreamCallEvent({ teamId, streamId, surface }, event),
  });
}

function applyStreamCallEvent(
  { teamId, streamId, surface }: StreamCallsOptions,
  { event, payload }: Pick<TopicEvent, "event" | "payload">,
): void {
  const place = { teamId: teamId ?? undefined, domain: "team" } as const;
  if (event === "call_states_snapshot") {
    const snapshot = parseCallSnapshot(payload, place);
    if (snapshot?.scope !== "stream") return;
    // A thread may stand in several streams, and only one of them tells of its call.
    const states = snapshot.states.map((state) => ({ ...state, streamId: state.streamId ?? streamId }));
    applyCallSnapshot({ isInScope: (call) => call.streamId === streamId, domain: "team", states });
    for (const state of states) setCallSurface(state, surface);
    return;
  }
  const told = STREAM_EVENT.test(event) ? parsePlace(payload) : null;
  if (!told || told.streamId !== streamId) return;
  // Bots are told of on the thread's own topic only.
  const people = { ...asRecord(payload), digital_users: [] };
  createCallEventHandler({ ...place, ...told })({ event, payload: people });
  setCallSurface({ teamId, threadId: told.threadId }, surface);
}
