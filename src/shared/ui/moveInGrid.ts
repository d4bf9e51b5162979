/*
 * Moves the focus between the buttons inside the element that handles the key. Left and right
 * follow document order, up and down follow measured positions, so no column count is needed.
 * Without a target the event stays untouched.
 */
import type { KeyboardEvent } from "react";
import { isPageRightToLeft } from "@/shared/lib/text/direction";

/** Lets the arrow keys lead through the buttons of a grid, also from one grid into the next below it. */
export function moveInGrid(event: KeyboardEvent<HTMLElement>): void {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("button")];
  const at = buttons.findIndex((button) => button.matches(":focus"));
  // With no button focused the index is -1, which finds nothing here and ends the call.
  const here = buttons[at]?.getBoundingClientRect();
  if (!here) return;
  const isUnderneath = (button: HTMLElement) => {
    const { top, left } = button.getBoundingClientRect();
    return top >= here.bottom && Math.abs(left - here.left) < here.width / 2;
  };
  const isAbove = (button: HTMLElement) => {
    const { bottom, left } = button.getBoundingClientRect();
    return bottom <= here.top && Math.abs(left - here.left) < here.width / 2;
  };
  const isRightToLeft = isPageRightToLeft();
  const targets: Record<string, () => HTMLElement | undefined> = {
    ArrowRight: () => buttons[at + (isRightToLeft ? -1 : 1)],
    ArrowLeft: () => buttons[at + (isRightToLeft ? 1 : -1)],
    ArrowDown: () => buttons.slice(at + 1).find(isUnderneath),
    // Searched backwards, so the closest preceding row with a matching button wins.
    ArrowUp: () => buttons.slice(0, at).findLast(isAbove),
  };
  const target = targets[event.key]?.();
  if (!target) return;
  event.preventDefault();
  target.focus();
}
