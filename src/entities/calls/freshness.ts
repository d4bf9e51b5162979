import { number, type Parsed, record, text } from "@/shared/lib/wire/record";

/** Which call is meant, and how far it had come: the number rises with each of its events. */
export type CallVersion = Parsed<typeof parseCallVersion>;
export const parseCallVersion = record({
  callId: text("call_id").optional,
  callSeq: number("call_seq").optional,
});

export interface EndedCall extends CallVersion {
  callId: string;
  endedAt: number;
}

/** For how long late news of an ended call may still come. */
const LATE_NEWS_MS = 90_000;

export const isJustEnded = (ended: EndedCall | undefined, now = Date.now()): ended is EndedCall =>
  ended !== undefined && now - ended.endedAt < LATE_NEWS_MS;

interface KnownCall {
  call?: CallVersion;
  ended?: EndedCall;
}

/**
 * Each event comes on two topics, and some after the end of their call. A `start` needs less proof than other events
 * that an ended call goes on.
 */
export function isFreshCallEvent({ call, ended }: KnownCall, told: CallVersion, kind?: "start"): boolean {
  if (isJustEnded(ended) && told.callId === ended.callId) {
    const isNumbered = told.callSeq !== undefined && ended.callSeq !== undefined;
    const isLater = isNumbered && isAfter(told, ended);
    if (kind === "start" ? isNumbered && !isLater : !isLater) return false;
  }
  const isOther = told.callId !== undefined && told.callId !== call?.callId;
  return !call || isOther || isAfter(told, call);
}

const isAfter = (a: CallVersion, b: CallVersion) =>
  a.callSeq === undefined || b.callSeq === undefined || a.callSeq > b.callSeq;
