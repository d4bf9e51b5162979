import { flushSync } from "react-dom";
import { prefersReducedMotion } from "../platform/mediaQueries";

/** Animates a pane's change between its normal and its maximised layout. */
export function sidebarModeTransition(update: () => void): void {
  if (prefersReducedMotion() || typeof document.startViewTransition !== "function") {
    update();
    return;
  }
  // The browser pictures the new layout as soon as this step ends, so React must have drawn it by then.
  document.startViewTransition(() => flushSync(update));
}
