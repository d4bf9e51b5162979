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
}

/** The rows from the top of the view on. Several, because the first may be gone after the change. */
export function captureScrollAnchors(
  metrics: AnchorMetrics,
  top: number,
  max = ANCHOR_CANDIDATES,
): ScrollAnchor[] {
  const anchors: ScrollAnchor[] = [];
  for (let index = metrics.indexAt(top); index < metrics.count && anchors.length < max; index++) {
    if (metrics.isDateSeparator(index) || metrics.offsetOf(index + 1) <= top) continue;
    anchors.push({ key: metrics.keyAt(index), offset: metrics.offsetOf(index) });
  }
  return anchors;
}

/** How far the first surviving anchor has moved; null when none survived. */
export function anchorDelta(metrics: AnchorMetrics, anchors: readonly ScrollAnchor[]): number | null {
  for (const { key, offset } of anchors) {
    const index = metrics.indexOfKey(key);
    if (index >= 0) return metrics.offsetOf(index) - offset;
  }
  return null;
}
