import { useEffect, useLayoutEffect, useRef } from "react";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { goOnWriting } from "@/shared/lib/hotkeys/goOnWriting";

export const SEARCH_BUTTON_ID = "open-search";

/** A field in a column that has just been hidden counts as focused until the next frame. */
function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === document.body || !focused?.getClientRects().length;
}

/** Whoever closes the search goes on where he was before he came to it, or else in the chat that it has led to. */
export function useFocusAfterSearch(isOpen: boolean): void {
  const last = useRef<{ element: Element | null; path: string } | null>(null);
  // Before the field takes the focus.
  useLayoutEffect(() => {
    if (!isOpen) return;
    const note = () => {
      const element = document.activeElement;
      if (!element?.closest("search")) last.current = { element, path: location.pathname };
    };
    note();
    document.addEventListener("focusin", note);
    return () => document.removeEventListener("focusin", note);
  }, [isOpen]);
  useEffect(() => {
    if (isOpen || !last.current) return;
    const { element, path } = last.current;
    last.current = null;
    // A finger needs no focus, and a field would bring up the keyboard.
    if (!isFocusLost() || wasLastInputFinger()) return;
    // On the row of a chat that was left meanwhile, the next Enter would lead back there.
    if (path === location.pathname && element instanceof HTMLElement) element.focus();
    if (isFocusLost()) goOnWriting();
    if (isFocusLost()) document.getElementById(SEARCH_BUTTON_ID)?.focus();
  }, [isOpen]);
}
