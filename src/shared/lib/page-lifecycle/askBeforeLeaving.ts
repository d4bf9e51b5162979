import type { StoreApi } from "zustand";
import { isDesktopApp } from "../desktop/bridge";

/** A reload would drop what the store has, without a word. */
export function askBeforeLeaving(unsaved: Pick<StoreApi<Record<string, unknown>>, "subscribe">): void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  unsaved.subscribe((state) => {
    const isUnsaved = Object.values(state).some(Boolean);
    // A window of the desktop application would stay open without a question.
    if (isUnsaved && !isDesktopApp()) window.addEventListener("beforeunload", ask);
    else window.removeEventListener("beforeunload", ask);
  });
}
