/*
 * Turns the service's account of running calls into `CallState` records for one workspace or for
 * personal chats. `parseCallSnapshot` reads the envelope and brings its shapes to one list of
 * pairs, conversation and call. `toCallState` then reads each pair, with `readCallRoster` for the
 * people, and pairs that give no state are left out.
 */
import type { CallDomain } from "@/shared/lib/call-media/identities";
import { asRecord, asText, parseList, withoutAbsent } from "@/shared/lib/wire/fields";
import { flag, id, kind, memberId, number, oneOf, record, text, time } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { CallState } from "./changes";
import { readCallRoster } from "./rosters";
import type { CallTranscription } from "./store";

const parseSnapshot = record({
  scope: oneOf("thread", "stream", "user")("scope"),
  threadId: id("thread_id").optional,
  streamId: id("stream_id").optional,
  call: kind(asRecord)("call").optional,
  threads: kind(asRecord)("threads").or({}),
});

const parseRecording = record({
  isRecording: flag("active").optional,
  isVideoRecording: flag("video_active").optional,
});

/**
 * A missing `call_seq` becomes 0, not undefined: `isFreshCallEvent` takes a version without a
 * number as later than any other, while 0 is compared as a number.
 */
const parseCall = record({
  callId: text("call_id"),
  callSeq: number("call_seq").or(0),
  threadId: id("thread_id").optional,
  streamId: id("stream_id").optional,
  initiatorId: memberId("initiator_id").optional,
  startedAt: time("started_at").optional,
  roster: kind(asRecord)("active_call").orNull,
  recording: kind(parseRecording)("recording").optional,
  transcription: kind(asRecord)("transcription").optional,
});

export interface CallSnapshot {
  scope: "thread" | "stream" | "user";
  threadId?: string;
  streamId?: string;
  states: CallState[];
}

/** All calls of a conversation, of a stream, or of what the user may see: the service tells them after a join. */
export function parseCallSnapshot(payload: unknown, place: CallPlace): CallSnapshot | null {
  const snapshot = parseSnapshot(payload);
  if (!snapshot) return null;
  const { scope, threadId, streamId, call, threads } = snapshot;
  // The scope "thread" carries one call beside its `thread_id`; the other scopes carry a record
  // whose keys are the conversations.
  const calls = scope === "thread" ? [[threadId, call] as const] : Object.entries(threads);
  const states = calls.flatMap(([key, value]) => toCallState(normalizeWireId(key), value, place) ?? []);
  return { scope, threadId, streamId, states };
}

interface CallPlace {
  teamId?: string;
  domain: CallDomain;
}

function toCallState(key: string | null, value: unknown, place: CallPlace): CallState | null {
  const call = parseCall(value);
  // The key under which the call came goes before the id within the call, which only fills in when
  // there is no key.
  const threadId = key ?? call?.threadId;
  if (!call || !threadId) return null;
  const { roster, recording, transcription, ...known } = call;
  // `transcription` has three outcomes: undefined if the service said nothing of it, null if it
  // told of one that isn't active, and the details if `active` is exactly true.
  return withoutAbsent({
    ...known,
    ...recording,
    ...place,
    threadId,
    participants: readCallRoster(roster, place.domain, place.teamId),
    transcription: transcription && (transcription.active === true ? readTranscription(transcription) : null),
  });
}

export function readTranscription(value: unknown): CallTranscription {
  const wire = asRecord(value);
  return {
    provider: asText(wire?.provider) ?? "",
    model: asText(wire?.model) ?? "",
    languages: parseList(wire?.languages, asText),
  };
}
