export const MIN_LIST_WIDTH = 280;
export const HANDLE_WIDTH = 8;
const MIN_CHAT_WIDTH = 360;

/** Also before the width is known. */
export const hasRoomForBoth = (layoutWidth: number): boolean =>
  !(layoutWidth < MIN_LIST_WIDTH + HANDLE_WIDTH + MIN_CHAT_WIDTH);

/** The chat beside the list keeps room to read, unless the window is narrower than both. */
export function clampListWidth(width: number, layoutWidth: number): number {
  const room = layoutWidth > 0 && Number.isFinite(layoutWidth) ? layoutWidth : Number.POSITIVE_INFINITY;
  const largest = Math.max(MIN_LIST_WIDTH, room - HANDLE_WIDTH - MIN_CHAT_WIDTH);
  return Math.round(Math.min(Math.max(width, MIN_LIST_WIDTH), largest));
}
