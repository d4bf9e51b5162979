import { type PointerEvent, type TouchEvent, useCallback, useEffect, useRef } from "react";
import { useStableCallback } from "../react/useStableCallback";

interface LongPressOptions {
  /** Gets the event with which the press began. */
  onLongPress(event: PointerEvent): void;
  threshold?: number;
  maxDriftPx?: number;
  vibrationMs?: number;
}

/** Pointer handlers for an element that answers to a long press. A moving finger scrolls and does not press. */
export function useLongPress({
  onLongPress,
  threshold = 500,
  maxDriftPx = 10,
  vibrationMs = 15,
}: LongPressOptions) {
  const press = useRef<{ x: number; y: number; timer: ReturnType<typeof setTimeout> } | null>(null);
  const isHeld = useRef(false);
  const report = useStableCallback(onLongPress);

  const cancel = useCallback(() => {
    if (press.current) clearTimeout(press.current.timer);
    press.current = null;
  }, []);
  useEffect(() => cancel, [cancel]);

  return {
    onPointerDown(event: PointerEvent) {
      cancel();
      const timer = setTimeout(() => {
        press.current = null;
        isHeld.current = true;
        navigator.vibrate?.(vibrationMs);
        report(event);
      }, threshold);
      press.current = { x: event.clientX, y: event.clientY, timer };
    },
    onPointerMove(event: PointerEvent) {
      if (!press.current) return;
      const { x, y } = press.current;
      if (Math.abs(event.clientX - x) > maxDriftPx || Math.abs(event.clientY - y) > maxDriftPx) cancel();
    },
    onPointerUp: cancel,
    onPointerCancel: cancel,
    onTouchStart() {
      isHeld.current = false;
    },
    // Before the controls inside, so that they can tell it from a tap.
    onTouchEndCapture(event: TouchEvent) {
      // Else the lifted finger clicks on what has opened under it, which closes a menu or picks from it.
      if (isHeld.current && event.cancelable) event.preventDefault();
    },
  };
}
