import { type PointerEvent, useRef } from "react";

const EDGE_ZONE_PX = 20;
const MIN_TRAVEL_PX = 50;
const MAX_DRIFT_PX = 50;

interface EdgeSwipeOptions {
  onSwipe(): void;
  enabled?: boolean;
  edgeZone?: number;
}

/** Pointer handlers for a swipe to the right that begins at the left edge of the screen. */
export function useEdgeSwipe({ onSwipe, enabled = true, edgeZone = EDGE_ZONE_PX }: EdgeSwipeOptions) {
  const start = useRef<{ x: number; y: number } | null>(null);
  return {
    onPointerDown({ clientX, clientY }: PointerEvent) {
      if (enabled && clientX <= edgeZone) start.current = { x: clientX, y: clientY };
    },
    onPointerMove({ clientY }: PointerEvent) {
      // The finger scrolls the page.
      if (start.current && Math.abs(clientY - start.current.y) > MAX_DRIFT_PX) start.current = null;
    },
    onPointerUp({ clientX }: PointerEvent) {
      const hasSwiped = start.current !== null && clientX - start.current.x >= MIN_TRAVEL_PX;
      start.current = null;
      if (hasSwiped) onSwipe();
    },
    onPointerCancel() {
      start.current = null;
    },
  };
}
