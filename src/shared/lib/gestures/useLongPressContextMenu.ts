import { type MouseEvent, type PointerEvent, useRef } from "react";
import { wasLastInputFinger } from "./lastInput";
import { useLongPress } from "./useLongPress";

/** As a right click there does. */
export function openContextMenuAt(target: EventTarget, at: { clientX: number; clientY: number }): void {
  const options = { bubbles: true, cancelable: true, clientX: at.clientX, clientY: at.clientY };
  target.dispatchEvent(new window.MouseEvent("contextmenu", options));
}

/** Opens an element's context menu by a long press, also where the browser has no such gesture. */
export function useLongPressContextMenu(enabled: boolean) {
  const hasJustPressed = useRef(false);
  const longPress = useLongPress({
    onLongPress(event) {
      openContextMenuAt(event.target, event);
      hasJustPressed.current = true;
    },
  });

  const touchHandlers = {
    ...longPress,
    onPointerDown(event: PointerEvent) {
      if (event.pointerType !== "touch") return;
      hasJustPressed.current = false;
      // What has opened from the element lies over the page, and is in it only for React.
      const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target);
      if (isOwn) longPress.onPointerDown(event);
    },
    onPointerMove(event: PointerEvent) {
      if (event.pointerType === "touch") longPress.onPointerMove(event);
    },
    /** Where the browser has the gesture too, the one that comes first opens the menu. */
    onContextMenuCapture(event: MouseEvent) {
      longPress.onPointerCancel();
      interceptAfterPress(event);
    },
  };

  function interceptAfterPress(event: MouseEvent): boolean {
    // What a mouse or a key has done since is something else.
    if (!hasJustPressed.current || !wasLastInputFinger()) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }

  /** True for the click that ends a long press: it must not open the element. */
  function interceptClick(event: MouseEvent): boolean {
    const endsPress = interceptAfterPress(event);
    hasJustPressed.current = false;
    return endsPress;
  }

  return { touchHandlers: enabled ? touchHandlers : undefined, interceptClick };
}
