const GAP_PX = 6;
const MORE_BUTTON_PX = 56;

/** How many pills show; a button stands for the others. */
export function recentStripFitCount(pillWidths: readonly number[], available: number): number {
  const ends: number[] = [];
  for (const width of pillWidths) ends.push((ends.length ? (ends.at(-1) ?? 0) + GAP_PX : 0) + width);
  if (available <= 0 || (ends.at(-1) ?? 0) <= available) return pillWidths.length;
  return ends.filter((end) => end + GAP_PX + MORE_BUTTON_PX <= available).length;
}
