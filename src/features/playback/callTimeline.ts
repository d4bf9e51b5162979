import { type CallParticipant, parseCallParticipant } from "@/entities/messages/callCard";
import { toTimestampMs } from "@/shared/lib/time";
import { asFilledText, asRecord, asText, toIdString, type WireRecord } from "@/shared/lib/wire/fields";

type Party = CallParticipant | null;
type SwitchState = "started" | "stopped";

/** Something that happened in a call. Times are epoch ms. */
export type CallTimelineEvent = { at: number } & (
  | { type: "joined" | "left"; party: Party }
  | { type: "speech"; party: Party; until: number }
  | { type: "microphone"; party: Party; muted: boolean }
  | { type: "moderation"; party: Party; action: "muted" | "removed" }
  | { type: "recording"; kind: "audio" | "video"; state: SwitchState; byId: string | null }
  | { type: "transcription"; state: SwitchState; byId: string | null }
  | { type: "phone_state"; party: Party; state: string; reason: string | null }
  | { type: "dtmf"; party: Party; digits: string }
  | { type: "ended" }
);

export interface CallTimeline {
  startedAt: number | null;
  endedAt: number | null;
  events: CallTimelineEvent[];
}

interface TranscriptPhrase {
  at: number;
  until: number;
  text: string;
  party: Party;
}

export interface CallTranscript {
  startedAt: number | null;
  endedAt: number | null;
  phrases: TranscriptPhrase[];
}

/** Unlike elsewhere a number is always ms. */
function readCallTime(value: unknown): number | null {
  return typeof value === "number" ? (Number.isFinite(value) ? value : null) : toTimestampMs(value);
}

export function parseCallTimeline(file: string): CallTimeline | null {
  const lines = readLines(file);
  const first = lines[0];
  if (!first) return null;
  const header = isHeader(first) ? first : null;
  return {
    startedAt: readCallTime(header?.started_at),
    endedAt: readCallTime(header?.ended_at),
    events: lines
      .flatMap((line) => (line && !isHeader(line) ? (parseCallTimelineEvent(line) ?? []) : []))
      .sort(byTime),
  };
}

export function parseCallTranscript(file: string): CallTranscript | null {
  const transcript: CallTranscript = { startedAt: null, endedAt: null, phrases: [] };
  let isEmpty = true;
  for (const line of readLines(file)) {
    if (!line) continue;
    isEmpty = false;
    if (isHeader(line)) {
      transcript.startedAt ??= readCallTime(line.started_at) ?? readCallTime(line.created_at);
      transcript.endedAt ??= readCallTime(line.ended_at);
    } else if (lowerCase(line.type) === "end") {
      transcript.endedAt ??= readCallTime(line.at);
    } else {
      const phrase = parseTranscriptPhrase(line);
      if (phrase) transcript.phrases.push(phrase);
    }
  }
  transcript.phrases.sort(byTime);
  return isEmpty ? null : transcript;
}

/** What several files tell of one call. */
export function mergeCallTimelines(timelines: readonly CallTimeline[]): CallTimeline | null {
  if (timelines.length === 0) return null;
  const events = new Map<string, CallTimelineEvent>();
  for (const event of timelines.flatMap((timeline) => timeline.events)) {
    const key = timelineEventKey(event);
    if (!events.has(key)) events.set(key, event);
  }
  const isKnown = (time: number | null) => time !== null;
  const starts = timelines.map(({ startedAt }) => startedAt).filter(isKnown);
  const ends = timelines.map(({ endedAt }) => endedAt).filter(isKnown);
  return {
    startedAt: starts.length > 0 ? Math.min(...starts) : null,
    endedAt: ends.length > 0 ? Math.max(...ends) : null,
    events: [...events.values()].sort(byTime),
  };
}

function timelineEventKey(event: CallTimelineEvent): string {
  const partyId = "party" in event ? (event.party?.id ?? "") : "";
  return [event.type, event.at, partyId, extraOf(event)].join("|");
}

function extraOf(event: CallTimelineEvent): string | number {
  switch (event.type) {
    case "speech":
      return event.until;
    case "recording":
      return `${event.kind}:${event.state}`;
    case "transcription":
      return event.state;
    default:
      return "";
  }
}

function parseTranscriptPhrase(line: WireRecord): TranscriptPhrase | null {
  const text = asFilledText(line.text);
  const at = readCallTime(line.at) ?? readCallTime(line.start);
  if ((lowerCase(line.type) ?? "phrase") !== "phrase" || !text || at === null) return null;
  return { at, until: Math.max(at, untilOf(line) ?? at), text, party: partyOf(line) };
}

function parseCallTimelineEvent(line: WireRecord): CallTimelineEvent | null {
  const at = readCallTime(line.at) ?? readCallTime(line.start);
  if (at === null) return null;
  const details = asRecord(line.details) ?? {};
  const party = partyOf(line);
  const state = lowerCase(details.state) === "stopped" ? "stopped" : "started";
  const byId = toIdString(line.by) || null;
  const type = lowerCase(line.type);
  switch (type) {
    case "joined":
    case "left":
      return { type, at, party };
    case "speech": {
      const until = untilOf(line);
      return until !== null && until >= at ? { type, at, until, party } : null;
    }
    case "microphone":
      return typeof details.muted === "boolean" ? { type, at, party, muted: details.muted } : null;
    case "moderation": {
      const action = lowerCase(details.action);
      return action === "muted" || action === "removed" ? { type, at, party, action } : null;
    }
    case "recording": {
      const kind = lowerCase(details.kind);
      return kind === "audio" || kind === "video" ? { type, at, kind, state, byId } : null;
    }
    case "transcription":
      return { type, at, state, byId };
    case "phone_state": {
      const phoneState = lowerCase(details.state);
      const reason = lowerCase(details.reason) || null;
      return phoneState ? { type, at, party, state: phoneState, reason } : null;
    }
    case "dtmf": {
      const digits = asText(details.digits);
      return digits ? { type, at, party, digits } : null;
    }
    case "ended":
      return { type, at };
    default:
      return null;
  }
}

const byTime = (a: { at: number }, b: { at: number }) => a.at - b.at;
const lowerCase = (value: unknown) => asText(value)?.toLowerCase();
const untilOf = (line: WireRecord) => readCallTime(line.until) ?? readCallTime(line.end);

function partyOf(line: WireRecord): Party {
  for (const field of ["user", "digital_user", "bridge", "participant"]) {
    const party = parseCallParticipant(line[field]);
    if (party) return party;
  }
  return null;
}

const isHeader = (line: WireRecord) =>
  lowerCase(line.type) === "header" || (line.type === undefined && "version" in line);

/** One object a line; null for what is none. */
function readLines(file: string): (WireRecord | null)[] {
  const lines = file.split("\n").map((line) => line.trim());
  return lines.filter(Boolean).map((line) => {
    try {
      return asRecord(JSON.parse(line));
    } catch {
      return null;
    }
  });
}
