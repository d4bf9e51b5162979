import { flushSync } from "react-dom";

/** Animates a pane's change between its normal and its maximised layout. */
export function sidebarModeTransition(update: () => void): void {
  const prefersStillness = globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches;
  if (prefersStillness || typeof document.startViewTransition !== "function") {
    update();
    return;
  }
  // The browser pictures the new layout as soon as this step ends, so React must have drawn it by then.
  document.startViewTransition(() => flushSync(update));
}
