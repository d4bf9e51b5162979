import type { CallCard, CallParticipant } from "@/entities/messages/callCard";
import type { CallTimeline, CallTimelineEvent, CallTranscript } from "./callTimeline";
import { type Interval, intervalsLength, mergeIntervals } from "./intervals";

/** A part of the call that a media file holds. */
export interface MediaSegment {
  attachmentId: string;
  kind: "audio" | "video";
  start: number;
  end: number;
  /** As its card tells it. */
  fileEnd: number;
}

export interface RecordedPhrase {
  key: string;
  /** Place among the people; -1 when nobody knows who it was. */
  person: number;
  start: number;
  end: number;
  text: string;
}

export type RecordingItem = { key: string; at: number } & (
  | { kind: "event"; event: CallTimelineEvent }
  | { kind: "phrase"; phrase: RecordedPhrase }
);

/** A call as it can be heard and read again. All times are ms from its start. */
export interface CallRecording {
  startedAt: number;
  duration: number;
  people: CallParticipant[];
  segments: MediaSegment[];
  /** When anything was recorded. */
  windows: Interval[];
  recorded: number;
  hasMedia: boolean;
  phrases: RecordedPhrase[];
  speech: Interval[];
  speechBy: Interval[][];
  items: RecordingItem[];
}

interface RecordingSources {
  card: CallCard;
  timeline: CallTimeline | null;
  transcripts: readonly CallTranscript[];
  /** In ms by attachment, as far as the files have been opened. */
  mediaDurations: Readonly<Record<string, number>>;
}

const SPEECH_GAP_MS = 200;
const WINDOW_GAP_MS = 2500;
/** Shorter is the inaccuracy of the clocks, longer no late start. */
const LEAD_MS = { min: 50, max: 15_000 };

export function buildCallRecording(sources: RecordingSources): CallRecording {
  const { card, timeline, transcripts } = sources;
  const events = timeline?.events ?? [];
  const said = transcripts.flatMap(({ phrases }) => phrases);
  const startedAt = startOf(sources);
  const sinceStart = (time: number) => Math.max(0, time - startedAt);

  const { people, placeOf } = gatherPeople([
    ...card.participants,
    ...[...events, ...said].flatMap((entry) => ("party" in entry && entry.party) || []),
  ]);
  const segments = segmentsOf(sources, startedAt);
  const phrases = [
    ...new Map(
      said.map(({ at, until, text, party }) => {
        const person = placeOf(party);
        const key = [person, at, text].join("|");
        return [key, { key, person, start: sinceStart(at), end: sinceStart(until), text }];
      }),
    ).values(),
  ].sort((a, b) => a.start - b.start || a.end - b.end);

  const spoken = events.flatMap((event) =>
    event.type === "speech"
      ? { person: placeOf(event.party), start: sinceStart(event.at), end: sinceStart(event.until) }
      : [],
  );
  // A call without its timeline still has what was written down.
  const speech = spoken.length > 0 ? spoken : phrases;
  const intervalsOf = (parts: typeof speech) =>
    mergeIntervals(
      parts.map(({ start, end }): Interval => [start, end]),
      SPEECH_GAP_MS,
    );

  const windows = mergeIntervals(
    segments.map(({ start, end }) => [start, end]),
    WINDOW_GAP_MS,
  );
  const toldEnd = card.endedAt ?? timeline?.endedAt ?? startedAt + 1000 * (card.durationSec ?? 0);
  return {
    startedAt,
    duration: Math.max(
      sinceStart(toldEnd),
      ...[...segments, ...phrases, ...spoken].map(({ end }) => end),
      ...events.map(({ at }) => sinceStart(at)),
    ),
    people,
    segments,
    windows,
    recorded: intervalsLength(windows),
    hasMedia: segments.length > 0,
    phrases,
    speech: intervalsOf(speech),
    speechBy: people.map((_, person) => intervalsOf(speech.filter((part) => part.person === person))),
    items: itemsOf(events, phrases, sinceStart),
  };
}

function startOf({ card, timeline, transcripts }: RecordingSources): number {
  const known = card.startedAt ?? timeline?.startedAt;
  if (known) return known;
  const times = [
    ...card.files.flatMap((file) => file.startedAt ?? []),
    ...(timeline?.events ?? []).map(({ at }) => at),
    ...transcripts.flatMap(({ phrases }) => phrases.map(({ at }) => at)),
  ];
  return times.length > 0 ? Math.min(...times) : 0;
}

function gatherPeople(parties: readonly CallParticipant[]) {
  const people: CallParticipant[] = [];
  const places = new Map<string, number>();
  for (const party of parties) {
    if (places.has(party.id)) continue;
    places.set(party.id, people.length);
    people.push(party);
  }
  return { people, placeOf: (party: CallParticipant | null) => (party ? (places.get(party.id) ?? -1) : -1) };
}

function segmentsOf({ card, timeline, mediaDurations }: RecordingSources, startedAt: number): MediaSegment[] {
  return card.files
    .flatMap((file): MediaSegment[] => {
      const { attachmentId, kind } = file;
      if (!attachmentId || (kind !== "audio" && kind !== "video")) return [];
      const fileEnd = recordingFileEnd(card, timeline?.events ?? [], file);
      if (file.startedAt === null || fileEnd === null) return [];
      const lead = segmentLead({ start: file.startedAt, fileEnd }, mediaDurations[attachmentId]);
      const start = Math.max(0, file.startedAt + lead - startedAt);
      const end = fileEnd - startedAt;
      return end > start ? [{ attachmentId, kind, start, end, fileEnd: end }] : [];
    })
    .sort((a, b) => a.start - b.start);
}

/** In epoch ms; null when nobody knows. */
function recordingFileEnd(
  { endedAt }: Pick<CallCard, "endedAt">,
  events: readonly CallTimelineEvent[],
  { kind, startedAt, durationMs }: Pick<CallCard["files"][number], "kind" | "startedAt" | "durationMs">,
): number | null {
  if (startedAt === null) return null;
  if (durationMs !== null) return startedAt + durationMs;
  const stop = events.find(
    (event) =>
      event.type === "recording" && event.kind === kind && event.state === "stopped" && event.at > startedAt,
  );
  return stop?.at ?? endedAt;
}

/** A file that is shorter than its card says has begun later. */
export function segmentLead(
  { start, fileEnd }: { start: number; fileEnd: number },
  mediaDuration: number | undefined,
): number {
  if (mediaDuration === undefined || !Number.isFinite(mediaDuration)) return 0;
  const lead = fileEnd - start - mediaDuration;
  return lead > LEAD_MS.min && lead < LEAD_MS.max ? lead : 0;
}

function itemsOf(
  events: readonly CallTimelineEvent[],
  phrases: readonly RecordedPhrase[],
  sinceStart: (time: number) => number,
): RecordingItem[] {
  return [
    ...events
      .filter(({ type }) => type !== "speech")
      .map((event, index): RecordingItem => {
        return { kind: "event", key: `event ${index}`, at: sinceStart(event.at), event };
      }),
    ...phrases.map(
      (phrase): RecordingItem => ({ kind: "phrase", key: phrase.key, at: phrase.start, phrase }),
    ),
  ].sort((a, b) => a.at - b.at);
}
