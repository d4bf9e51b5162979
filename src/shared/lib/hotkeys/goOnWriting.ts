import type { MouseEvent } from "react";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { findThreadComposer, focusToWrite } from "./threadComposer";

/** A menu looks at what is selected, which the composer would take away, and hands the focus on by itself. */
const CONTROL = "a, button:not([aria-haspopup=menu])";

/** A finger must not bring up the keyboard of a phone. */
export function goOnWriting(): void {
  if (!wasLastInputFinger()) focusToWrite(findThreadComposer(), { preventScroll: true });
}

/** The `finalFocus` of a dialog after which one goes on writing; without a composer, back to where it was. */
export const backToWriting = () => !wasLastInputFinger() && (findThreadComposer() ?? true);

/**
 * For the capture of clicks in a conversation. A control that the mouse has pressed doesn't keep the focus: a space
 * would press it again. In a panel it does, as that may lie over the composer.
 */
export function goOnWritingAfterClick({ detail, currentTarget }: MouseEvent): void {
  const pressed = document.activeElement;
  if (detail === 0 || !currentTarget.contains(pressed) || pressed?.closest("[role=dialog]")) return;
  if (pressed?.matches(CONTROL)) goOnWriting();
}
