import { type MouseEvent, type PointerEvent, useRef } from "react";
import { useIsMobileLayout } from "../platform/useIsMobileLayout";
import { useLongPress } from "./useLongPress";

/** As a right click there does. */
export function openContextMenuAt(target: EventTarget, at: { clientX: number; clientY: number }): void {
  const options = { bubbles: true, cancelable: true, clientX: at.clientX, clientY: at.clientY };
  target.dispatchEvent(new window.MouseEvent("contextmenu", options));
}

/** Opens an element's context menu by a long press, also where the browser has no such gesture. */
export function useLongPressContextMenu(enabled: boolean) {
  const isMobile = useIsMobileLayout();
  const hasJustPressed = useRef(false);
  const longPress = useLongPress({
    onLongPress(event) {
      hasJustPressed.current = true;
      openContextMenuAt(event.target, event);
    },
  });

  const touchHandlers = {
    ...longPress,
    onPointerDown(event: PointerEvent) {
      if (event.pointerType !== "touch") return;
      hasJustPressed.current = false;
      longPress.onPointerDown(event);
    },
    onPointerMove(event: PointerEvent) {
      if (event.pointerType === "touch") longPress.onPointerMove(event);
    },
  };

  /** True for the click that ends a long press: it must not open the element. */
  function interceptClick(event: MouseEvent): boolean {
    if (!hasJustPressed.current) return false;
    hasJustPressed.current = false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }

  return { touchHandlers: enabled && isMobile ? touchHandlers : undefined, interceptClick };
}
