import type { MouseEvent } from "react";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { takesText } from "./isTypingTarget";
import { findThreadComposer, focusToWrite } from "./threadComposer";

/** A menu looks at what is selected, which the composer would take away, and hands the focus on by itself. */
const CONTROL = "a, button:not([aria-haspopup=menu])";

/** Here letters choose an entry, or a question is to be answered first. */
const KEEPS_LETTERS = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/** A finger must not bring up the keyboard of a phone. */
export function goOnWriting(): void {
  if (!wasLastInputFinger()) focusToWrite(findThreadComposer(), { preventScroll: true });
}

/** The `finalFocus` of a dialog after which one goes on writing; without a composer, back to where it was. */
export const backToWriting = () => !wasLastInputFinger() && (findThreadComposer() ?? true);

/**
 * For the capture of clicks in a conversation. A control that the mouse has pressed doesn't keep the focus: a space
 * would press it again.
 */
export function goOnWritingAfterClick({ detail, currentTarget }: MouseEvent): void {
  const pressed = document.activeElement;
  if (detail > 0 && currentTarget.contains(pressed) && pressed?.matches(CONTROL)) goOnWriting();
}

/**
 * What is typed or pasted outside of every field is meant for the open conversation, wherever the focus was left. The
 * browser writes a letter into what has the focus after `keydown`.
 */
export function catchStrayLetter(event: KeyboardEvent): void {
  if (event.defaultPrevented || !writesText(event) || takesText(event.target)) return;
  if (event.target instanceof Element && event.target.closest(KEEPS_LETTERS)) return;
  const composer = findThreadComposer();
  if (!composer?.closest("[inert], [aria-hidden=true]")) focusToWrite(composer, { preventScroll: true });
}

function writesText(event: KeyboardEvent): boolean {
  const { key, code, ctrlKey, metaKey, altKey } = event;
  if (event.getModifierState("AltGraph")) return key.length === 1;
  if (ctrlKey || metaKey) return code === "KeyV" && !altKey;
  // A space presses the control that has the focus. Accents and other scripts begin with a key that is no letter yet.
  return !altKey && key !== " " && (key.length === 1 || key === "Dead" || key === "Process");
}
