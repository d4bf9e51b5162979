import { useEffect, useEffectEvent } from "react";
import { hasTickedPeople } from "@/features/chat-members/tickedPeople";
import { leaveField } from "@/shared/lib/gestures/leaveField";

const MARK = "data-details-overlay";
/** These work while the overlay is open: itself, the menus opened from it, and what asks for it. */
const PASSES = "[data-base-ui-portal], [data-details-overlay-passthrough]";

/** The first press beside the open overlay closes it, and does nothing else. So does what is written there. */
export function useDetailsOverlayDismiss(
  isOpen: boolean,
  /** What holds the overlay and the conversation under it. */
  room: HTMLElement | null,
  onClose: () => void,
): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isOpen || !room) return;
    let isArmed = false;
    const swallow = (event: Event) => {
      event.preventDefault();
      event.stopPropagation();
    };
    const listeners: Record<string, (event: Event) => void> = {
      pointerdown(event) {
        const { target } = event;
        isArmed =
          event instanceof PointerEvent &&
          event.button === 0 &&
          target instanceof Element &&
          room.contains(target) &&
          !target.closest(PASSES) &&
          !hasTickedPeople();
        if (isArmed) swallow(event);
      },
      click(event) {
        if (!isArmed) return;
        isArmed = false;
        swallow(event);
        // The press that was swallowed would have left it.
        leaveField();
        close();
      },
      pointercancel() {
        isArmed = false;
      },
      // The end of the message would stand under the overlay.
      input({ target }) {
        if (target instanceof Element && room.contains(target) && !target.closest(PASSES)) close();
      },
    };
    for (const type of ["mousedown", "mouseup", "pointerup"]) {
      listeners[type] = (event) => isArmed && swallow(event);
    }
    room.setAttribute(MARK, "");
    for (const [type, listener] of Object.entries(listeners)) document.addEventListener(type, listener, true);
    return () => {
      room.removeAttribute(MARK);
      for (const [type, listener] of Object.entries(listeners))
        document.removeEventListener(type, listener, true);
    };
  }, [isOpen, room]);
}
