import type { FocusEvent } from "react";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { findThreadComposer } from "@/shared/lib/hotkeys/threadComposer";

let watcher: MutationObserver | undefined;

/** Marks the control at which the keyboard finds a message. */
export const messageStopProps = (messageId: string) => ({ "data-message-stop": messageId });

export const findMessageStop = (messageId: string) =>
  document.querySelector<HTMLElement>(`[data-message-stop="${CSS.escape(messageId)}"]`);

/**
 * Many controls of a message go away with their own press: a reaction that is taken back, "try again", the whole row
 * that is deleted. The focus then goes to the message's stop, and to the composer when the message is gone too.
 */
export function keepFocus({ target }: FocusEvent, messageId: string): void {
  watcher?.disconnect();
  // A finger must not bring up the keyboard of a phone.
  if (wasLastInputFinger() || !target.matches(":focus-visible")) return;
  const isLost = () => document.activeElement === document.body;
  watcher = new MutationObserver((_changes, observer) => {
    if (target.isConnected && (isLost() || target === document.activeElement)) return;
    observer.disconnect();
    // A menu or dialog that closes gives the focus back by itself, if its place is still there.
    requestAnimationFrame(() => {
      if (!isLost()) return;
      (findMessageStop(messageId) ?? findThreadComposer())?.focus({ preventScroll: true });
    });
  });
  watcher.observe(document.body, { childList: true, subtree: true });
}
