import { useEffect, useLayoutEffect, useRef } from "react";

export const SEARCH_BUTTON_ID = "open-search";

/** A field in a column that has just been hidden counts as focused until the next frame. */
function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === document.body || !focused?.getClientRects().length;
}

/** Whoever closes the search goes on from where it was opened, or else from its button. */
export function useFocusAfterSearch(isOpen: boolean): void {
  const opener = useRef<Element | null>(null);
  // Before the field takes the focus.
  useLayoutEffect(() => {
    if (isOpen) opener.current = document.activeElement;
  }, [isOpen]);
  useEffect(() => {
    if (isOpen || !opener.current) return;
    for (const next of [opener.current, document.getElementById(SEARCH_BUTTON_ID)]) {
      if (isFocusLost() && next instanceof HTMLElement) next.focus();
    }
    opener.current = null;
  }, [isOpen]);
}
