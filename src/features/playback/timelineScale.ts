/*
 * Lays the time of a call out over a width in pixels and converts both ways. The scale is built
 * from the recorded windows, as drawn pieces and narrow breaks that adjoin from x 0 on. The other
 * functions only read it, to place a moment, a range or the tick labels, or to turn an x back into
 * a time.
 */
import type { CallRecording } from "./callRecording";
import type { TimelineView } from "./recordingLookups";

interface Stretch {
  t0: number;
  t1: number;
  x0: number;
  x1: number;
}

/** Leads from the time of a call to pixels and back. */
export interface TimelineScale {
  view: TimelineView;
  width: number;
  /** Pixels for each ms that is drawn. */
  k: number;
  pieces: Stretch[];
  /** What was left out, each drawn as a narrow slot. */
  breaks: Stretch[];
}

const MIN_UNRECORDED_EDGE_MS = 3000;
const BREAK_PX = 12;
/**
 * The first step that covers the duration in four goes wins: 100 s gets 30 s, as 15 * 4 is only
 * 60. Past two hours none does, and the step is an hour.
 */
const TICK_SECONDS = [10, 15, 30, 60, 120, 300, 600, 900, 1800];
const MAX_TICKS = 4;

export function recordedTimelineScale(
  { duration, windows }: Pick<CallRecording, "duration" | "windows">,
  view: TimelineView,
  width: number,
): TimelineScale {
  const shown = view === "recorded" && windows.length > 0 ? windows : [[0, duration] as const];
  const gaps: (readonly [number, number])[] = [];
  let last = 0;
  // The empty stretch at the end makes the loop look at what follows the last window too.
  for (const [start, end] of [...shown, [duration, duration] as const]) {
    const isEdge = last === 0 || start === duration;
    if (start - last > (isEdge ? MIN_UNRECORDED_EDGE_MS : 0)) gaps.push([last, start]);
    last = end;
  }
  const length = shown.reduce((sum, [start, end]) => sum + end - start, 0);
  // Windows of 2–20 s and 30–58 s in a call of 60 s on 472 px: the edges of 2 s are too short for
  // a break, the pause gets one, and k is (472 - 12) / 46000 = 0.01.
  const k = length > 0 ? Math.max(0, width - gaps.length * BREAK_PX) / length : 0;

  const scale: TimelineScale = { view, width, k, pieces: [], breaks: [] };
  let x0 = 0;
  for (const [t0, t1] of [...shown, ...gaps].sort((a, b) => a[0] - b[0])) {
    const isGap = gaps.some(([start]) => start === t0);
    const x1 = x0 + (isGap ? BREAK_PX : (t1 - t0) * k);
    (isGap ? scale.breaks : scale.pieces).push({ t0, t1, x0, x1 });
    x0 = x1;
  }
  return scale;
}

export function timeToX({ pieces, breaks, k, width }: TimelineScale, time: number): number {
  // Both ends belong to the piece, so a time on the border of a break isn't moved to the middle of
  // its slot.
  const piece = pieces.find(({ t0, t1 }) => t0 <= time && time <= t1);
  if (piece) return piece.x0 + (time - piece.t0) * k;
  const gap = breaks.find(({ t0, t1 }) => t0 < time && time < t1);
  if (gap) return (gap.x0 + gap.x1) / 2;
  return time < (pieces[0]?.t0 ?? 0) ? 0 : width;
}

/** A gap leads to where the recording goes on. */
export function xToTime({ pieces, breaks, k }: TimelineScale, x: number): { t: number; gap: Stretch | null } {
  const isAt = ({ x0, x1 }: Stretch) => x0 <= x && x <= x1;
  const piece = pieces.find(isAt);
  // With k at 0 the division would give no usable time.
  if (piece) return { t: k > 0 ? piece.t0 + (x - piece.x0) / k : piece.t0, gap: null };
  const gap = breaks.find(isAt);
  if (gap) return { t: gap.t1, gap };
  const first = pieces[0];
  return { t: first && x < first.x0 ? first.t0 : (pieces.at(-1)?.t1 ?? 0), gap: null };
}

export function timeRangeToPixelSpans(
  { pieces, k }: TimelineScale,
  from: number,
  to: number,
): [start: number, end: number][] {
  return pieces.flatMap(({ t0, t1, x0 }) => {
    // A range across a break gives a span on each side of it, and a piece that it doesn't touch
    // gives none.
    const [start, end] = [Math.max(from, t0), Math.min(to, t1)];
    return end > start ? [[x0 + (start - t0) * k, x0 + (end - t0) * k]] : [];
  });
}

/** In ms. */
export const timelineTickStep = (duration: number): number =>
  1000 * (TICK_SECONDS.find((seconds) => duration <= seconds * 1000 * MAX_TICKS) ?? 3600);

/** The times under a timeline. Of those that fall together the last stays: the recording begins with it. */
export function timelineTicks(
  scale: TimelineScale,
  duration: number,
  labelWidth: number,
): { time: number; x: number }[] {
  const ticks: { time: number; x: number }[] = [];
  const step = timelineTickStep(duration);
  // It goes backwards, so a label is kept only if it ends before the one already placed to its
  // right.
  for (let time = Math.floor(duration / step) * step; time >= 0; time -= step) {
    const x = timeToX(scale, time);
    if (x + labelWidth <= (ticks[0]?.x ?? scale.width)) ticks.unshift({ time, x });
  }
  return ticks;
}
