import type { HeightIndex } from "./heightIndex";

/** Rows from `startIndex` to `endIndex`, both included; an empty range ends before it starts. */
export interface ItemRange {
  readonly startIndex: number;
  readonly endIndex: number;
}

export const EMPTY_RANGE: ItemRange = { startIndex: 0, endIndex: -1 };

/** The rows that a viewport at `top` touches, with `margin` px added above and below. */
export function computeVisibleRange(
  heights: Pick<HeightIndex, "count" | "indexAt" | "offsetOf">,
  top: number,
  viewport: number,
  margin: number,
): ItemRange {
  if (heights.count === 0) return EMPTY_RANGE;
  const startIndex = heights.indexAt(Math.max(0, top - margin));
  const bottom = top + viewport + margin;
  let endIndex = startIndex;
  while (endIndex + 1 < heights.count && heights.offsetOf(endIndex + 1) < bottom) endIndex++;
  return { startIndex, endIndex };
}

export const indexesOf = ({ startIndex, endIndex }: ItemRange): number[] =>
  Array.from({ length: endIndex - startIndex + 1 }, (_, n) => startIndex + n);

export const sameRange = (a: ItemRange, b: ItemRange): boolean =>
  a.startIndex === b.startIndex && a.endIndex === b.endIndex;

/** `range` with as much of its neighbourhood `other` as lies within `limits`; alone when the two don't touch. */
export function joinRanges(range: ItemRange, other: ItemRange, limits: ItemRange): ItemRange {
  const startIndex = Math.max(other.startIndex, limits.startIndex);
  const endIndex = Math.min(other.endIndex, limits.endIndex);
  const touches =
    startIndex <= endIndex && startIndex <= range.endIndex + 1 && endIndex >= range.startIndex - 1;
  if (!touches) return range;
  return {
    startIndex: Math.min(startIndex, range.startIndex),
    endIndex: Math.max(endIndex, range.endIndex),
  };
}
