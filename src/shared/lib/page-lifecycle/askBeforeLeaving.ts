import type { StoreApi } from "zustand";
import { isDesktopApp } from "../desktop/bridge";

const forgetters: ((place: string) => void)[] = [];

/** A reload would drop what the store has, without a word. Its keys begin with the workspace. */
export function askBeforeLeaving<Kept>(unsaved: StoreApi<Record<string, Kept | undefined>>): void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  unsaved.subscribe((state) => {
    const isUnsaved = Object.values(state).some(Boolean);
    // A window of the desktop application would stay open without a question.
    if (isUnsaved && !isDesktopApp()) window.addEventListener("beforeunload", ask);
    else window.removeEventListener("beforeunload", ask);
  });
  forgetters.push((place) => {
    const keys = Object.keys(unsaved.getState()).filter((key) => `${key} `.startsWith(`${place} `));
    unsaved.setState(Object.fromEntries(keys.map((key) => [key, undefined])));
  });
}

/** Nobody can save it any more. `place`: a workspace, or with more words something in it. */
export function forgetUnsavedOf(place: string): void {
  for (const forget of forgetters) forget(place);
}
