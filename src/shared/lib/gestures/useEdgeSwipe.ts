import { useEffect, useEffectEvent } from "react";

const EDGE_ZONE_PX = 20;
const MIN_TRAVEL_PX = 50;
const MAX_DRIFT_PX = 50;

interface EdgeSwipeOptions {
  onSwipe(): void;
  enabled?: boolean;
}

/** A swipe to the right that begins at the left edge of the screen. */
export function useEdgeSwipe({ onSwipe, enabled = true }: EdgeSwipeOptions): void {
  const swipe = useEffectEvent(onSwipe);
  useEffect(() => {
    if (!enabled) return;
    let start: { x: number; y: number } | null = null;
    const listening = new AbortController();
    // Not by pointers: the browser takes them away as soon as a finger could scroll.
    const on = (
      type: "touchstart" | "touchmove" | "touchend" | "touchcancel",
      listen: (x: number, y: number) => void,
    ) =>
      window.addEventListener(
        type,
        ({ changedTouches: [finger] }) => finger && listen(finger.clientX, finger.clientY),
        {
          passive: true,
          signal: listening.signal,
        },
      );
    on("touchstart", (x, y) => {
      start = x <= EDGE_ZONE_PX ? { x, y } : null;
    });
    on("touchmove", (_, y) => {
      // The finger scrolls the page.
      if (start && Math.abs(y - start.y) > MAX_DRIFT_PX) start = null;
    });
    on("touchend", (x) => {
      const hasSwiped = start !== null && x - start.x >= MIN_TRAVEL_PX;
      start = null;
      if (hasSwiped) swipe();
    });
    on("touchcancel", () => {
      start = null;
    });
    return () => listening.abort();
  }, [enabled]);
}
