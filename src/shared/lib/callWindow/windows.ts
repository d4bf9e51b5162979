import type { MainOpenRequest } from "./messages";

/** Windows are opened and found again by these names. */
export const CALL_WINDOW_NAME = "qlo-call";
export const INCOMING_WINDOW_NAME = "qlo-call-incoming";

/** Posted straight from the call window to the main one. */
export type PostedToMain =
  { type: "qlo-call:open-in-main"; request: MainOpenRequest } | { type: "qlo-call:raised-main" };

/** Null when the browser has blocked it. */
export function openNamedWindow(url: string, name: string, features?: string): Window | null {
  try {
    return window.open(url, name, features);
  } catch {
    return null;
  }
}

/** Another window may be gone, or show a foreign page by now: nothing that is asked of it may fail the call. */
export function tryWindow<Result>(ask: () => Result): Result | null {
  try {
    return ask();
  } catch {
    return null;
  }
}

/** The call window tells by whom it was opened, so that its main window knows it again. */
export function ensureMainWindowName(): void {
  window.name ||= `qlo-main-${Math.random().toString(36).slice(2, 10).padEnd(8, "0")}`;
}
