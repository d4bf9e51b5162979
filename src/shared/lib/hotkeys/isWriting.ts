import { wasLastInputIn, wasLastInputKey } from "../gestures/lastInput";
import { takesText } from "./isTypingTarget";

/** Or about to. Whatever comes up by itself takes nobody out of his words. */
export function isWriting(): boolean {
  const field = document.activeElement;
  return takesText(field) && (wasLastInputKey() || wasLastInputIn(field));
}
