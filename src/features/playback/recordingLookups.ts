import type { CallRecording, MediaSegment, RecordedPhrase } from "./callRecording";
import { holds, type Interval } from "./intervals";

/** Questions that a player asks while it plays. All times are ms from the start of the call. */

export type TimelineView = "all" | "recorded";

const SEGMENT_END_MS = 50;
/** Shorter pauses belong to how people talk. */
const SILENCE_MS = 1000;
const ITEM_AHEAD_MS = 10;
const SHORTEST_PHRASE_MS = 300;
const MOSTLY_RECORDED = 0.7;
/** Within it "back" leads to the phrase before, later to the start of this one. */
const STEP_BACK_MS = 1500;
const STEP_MS = 50;

export function defaultCallTimelineView({
  hasMedia,
  duration,
  recorded,
}: Pick<CallRecording, "hasMedia" | "duration" | "recorded">): TimelineView {
  return hasMedia && duration > 0 && recorded / duration < MOSTLY_RECORDED ? "recorded" : "all";
}

export const isRecordedAt = ({ windows }: Pick<CallRecording, "windows">, time: number): boolean =>
  holds(windows, time);

type Segments = Pick<CallRecording, "segments">;

/** Where sound and picture were recorded apart, the picture has the sound too. */
export function segmentAt({ segments }: Segments, time: number): MediaSegment | null {
  const playing = segments.filter(({ start, end }) => start <= time && time < end - SEGMENT_END_MS);
  return playing.find(({ kind }) => kind === "video") ?? playing[0] ?? null;
}

/** What plays from `time` on, when some files have given all that they hold. */
export function nextSegment(
  { segments }: Segments,
  time: number,
  spent: ReadonlySet<string>,
): MediaSegment | null {
  const left = segments.filter(({ attachmentId }) => !spent.has(attachmentId));
  return segmentAt({ segments: left }, time) ?? left.find(({ start }) => start > time) ?? null;
}

/** Where to go on when only `speech` is to be heard: `time` itself while somebody speaks, null after the last word. */
export function nextHeard(speech: readonly Interval[], time: number): number | null {
  const next = speech.find(([, end]) => end > time);
  if (!next) return null;
  return next[0] - time > SILENCE_MS ? next[0] : time;
}

/** The one that began last, when people interrupt each other. */
export function phraseAt({ phrases }: Pick<CallRecording, "phrases">, time: number): RecordedPhrase | null {
  let found: RecordedPhrase | null = null;
  for (const phrase of phrases) {
    if (phrase.start > time) break;
    if (phrase.end > time) found = phrase;
  }
  return found;
}

export const speakersAt = ({ speechBy }: Pick<CallRecording, "speechBy">, time: number): number[] =>
  speechBy.flatMap((intervals, person) => (holds(intervals, time) ? person : []));

/** The last one that has begun, or -1. They are sorted. */
export function itemIndexAt(items: readonly { at: number }[], time: number): number {
  let [low, high] = [0, items.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((items[middle]?.at ?? 0) <= time + ITEM_AHEAD_MS) low = middle + 1;
    else high = middle;
  }
  return low - 1;
}

export const wordsOf = (text: string): string[] => text.split(/\s+/).filter(Boolean);

/** How many words of a phrase have been heard; -1 when it isn't being said. */
export function wordsSaid(
  { start, end, text }: Pick<RecordedPhrase, "start" | "end" | "text">,
  time: number,
): number {
  if (time < start || time >= end) return -1;
  const count = wordsOf(text).length;
  const progress = (time - start) / Math.max(SHORTEST_PHRASE_MS, end - start);
  return Math.min(count, Math.max(0, Math.floor(progress * count + 0.6)));
}

/** Where the next phrase begins, or the one before; of one person, when it is he who is followed. */
export function playbackJumpTarget(
  recording: Pick<CallRecording, "phrases" | "speech" | "speechBy" | "hasMedia" | "windows">,
  time: number,
  direction: 1 | -1,
  solo: number,
): number | null {
  const phrases = recording.phrases.filter(({ person }) => solo < 0 || person === solo);
  const spoken: readonly Interval[] = (solo < 0 ? recording.speech : recording.speechBy[solo]) ?? [];
  const starts = (
    phrases.length > 0 ? phrases.map(({ start }) => start) : spoken.map(([start]) => start)
  ).filter((start) => !recording.hasMedia || isRecordedAt(recording, start));
  const isThere = (start: number) => (direction > 0 ? start > time + STEP_MS : start < time - STEP_BACK_MS);
  return (direction > 0 ? starts.find(isThere) : starts.findLast(isThere)) ?? null;
}
