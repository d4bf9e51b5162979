import { wasLastInputKey } from "@/shared/lib/gestures/lastInput";

/**
 * Ref of a nested menu. The kit focuses its first item only with the next frame: on a busy page the key after "→" would
 * go on in the menu behind, and Enter press what stands there.
 */
export function enterByKey(menu: HTMLElement | null): void {
  // The mouse opens it too, and stays outside.
  if (!menu || !wasLastInputKey() || document.activeElement?.matches(":hover")) return;
  menu.querySelector<HTMLElement>("[role^=menuitem]:not([data-disabled])")?.focus({ preventScroll: true });
}
