import type { KeyboardEvent } from "react";

/** The arrow keys lead from the search field into the list, and through it. Its rows bear `data-picker-row`. */
export function moveThroughRows(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step || event.nativeEvent.isComposing) return;
  const rows: (Element | null)[] = [
    ...event.currentTarget.querySelectorAll("input[type=search], [data-picker-row]:enabled"),
  ];
  const here = rows.indexOf(document.activeElement);
  const next = rows[here + step];
  if (here < 0 || !(next instanceof HTMLElement)) return;
  event.preventDefault();
  next.focus();
}
