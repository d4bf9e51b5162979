const ANCHOR_CANDIDATES = 4;

/** A row and where it started when the anchor was taken. */
export interface ScrollAnchor {
  readonly key: string;
  readonly offset: number;
}

/** The list as anchors see it: take them before a change, compare after it. */
export interface AnchorMetrics {
  readonly count: number;
  offsetOf(index: number): number;
  indexAt(offset: number): number;
  keyAt(index: number): string;
  /** -1 when absent. */
  indexOfKey(key: string): number;
  isDateSeparator(index: number): boolean;
  /** Whether the row was drawn before, so that the reader can have seen it. */
  isKnown(index: number): boolean;
}

/**
 * The rows from the top of the view on. Several, because the first may be gone after the change. A row that has just
 * come into view is no hold for the eye, unless all have.
 */
export function captureScrollAnchors(metrics: AnchorMetrics, top: number, bottom: number): ScrollAnchor[] {
  const known: ScrollAnchor[] = [];
  const unknown: ScrollAnchor[] = [];
  for (let index = metrics.indexAt(top); index < metrics.count && known.length < ANCHOR_CANDIDATES; index++) {
    const offset = metrics.offsetOf(index);
    if (offset >= bottom && known.length + unknown.length >= ANCHOR_CANDIDATES) break;
    if (metrics.isDateSeparator(index) || metrics.offsetOf(index + 1) <= top) continue;
    (metrics.isKnown(index) ? known : unknown).push({ key: metrics.keyAt(index), offset });
  }
  return known.length > 0 ? known : unknown.slice(0, ANCHOR_CANDIDATES);
}

/** How far the first surviving anchor has moved; null when none survived. */
export function anchorDelta(metrics: AnchorMetrics, anchors: readonly ScrollAnchor[]): number | null {
  for (const { key, offset } of anchors) {
    const index = metrics.indexOfKey(key);
    if (index >= 0) return metrics.offsetOf(index) - offset;
  }
  return null;
}

/** The anchors that are left after a change, where they start now. */
export const followScrollAnchors = (
  metrics: AnchorMetrics,
  anchors: readonly ScrollAnchor[],
): ScrollAnchor[] =>
  anchors.flatMap(({ key }) => {
    const index = metrics.indexOfKey(key);
    return index < 0 ? [] : { key, offset: metrics.offsetOf(index) };
  });
