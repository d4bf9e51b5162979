export type Interval = readonly [start: number, end: number];

/** Sorted; those that overlap, or follow each other within `gap`, become one. */
export function mergeIntervals(intervals: readonly Interval[], gap = 0): Interval[] {
  const merged: [number, number][] = [];
  for (const [start, end] of [...intervals].sort((a, b) => a[0] - b[0])) {
    const last = merged.at(-1);
    if (last && start <= last[1] + gap) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  return merged;
}

export const intervalsLength = (intervals: readonly Interval[]): number =>
  intervals.reduce((sum, [start, end]) => sum + Math.max(0, end - start), 0);

export const holds = (intervals: readonly Interval[], time: number): boolean =>
  intervals.some(([start, end]) => start <= time && time < end);
