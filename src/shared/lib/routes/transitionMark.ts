const MARK_LIFETIME_MS = 1000;

let markedAt: number | null = null;

/** Called right before a navigation with a view transition, so that the next page knows how it was reached. */
export function markViewTransitionNavigation(): void {
  markedAt = performance.now();
}

/** True for one page only, and only shortly after the mark. */
export function consumeViewTransitionNavigation(): boolean {
  const isFresh = markedAt !== null && performance.now() - markedAt < MARK_LIFETIME_MS;
  markedAt = null;
  return isFresh;
}
