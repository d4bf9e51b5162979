/** On lists and buttons. Names for screen readers carry the true number. */
export const formatBadgeCount = (count: number) => (count > 99 ? "99+" : String(count));

/** On the page's and the app's icon, where one digit fits; empty for nothing unread. */
export function formatSmallBadgeCount(count: number): string {
  if (!Number.isFinite(count) || count <= 0) return "";
  return count > 9 ? "9+" : String(Math.floor(count));
}
