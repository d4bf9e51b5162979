import { type PointerEvent, useRef, useState } from "react";
import { leaveField } from "./leaveField";

const MIN_TRAVEL_PX = 80;

/** Pointer handlers for the top of a sheet, which needs `touch-none`; `offset` is how far a finger holds it down. */
export function useSwipeDown(onSwipe: () => void) {
  const startY = useRef<number>(null);
  const [offset, setOffset] = useState(0);
  const end = () => {
    startY.current = null;
    setOffset(0);
  };
  const handlers = {
    onPointerDown({ pointerType, clientY, target, currentTarget }: PointerEvent) {
      // Menus that open from here stand elsewhere on the page, but their events come by too.
      const isOwn = target instanceof Node && currentTarget.contains(target);
      if (pointerType === "touch" && isOwn) startY.current = clientY;
    },
    onPointerMove({ clientY }: PointerEvent) {
      if (startY.current !== null) setOffset(Math.max(0, clientY - startY.current));
    },
    onPointerUp({ clientY }: PointerEvent) {
      if (startY.current !== null && clientY - startY.current >= MIN_TRAVEL_PX) {
        leaveField();
        onSwipe();
      }
      end();
    },
    onPointerCancel: end,
  };
  return { offset, handlers };
}
