import { type RefObject, useEffect } from "react";

/**
 * Lets the vertical wheel scroll a strip sideways; at its ends the page scrolls on.
 * Returns its own undo, so it can be given to an element as its `ref`.
 */
export function attachHorizontalWheelScroll(element: HTMLElement | null): (() => void) | undefined {
  if (!element) return;
  const onWheel = (event: WheelEvent) => {
    // With Ctrl the wheel zooms.
    if (event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
    const overflow = element.scrollWidth - element.clientWidth;
    const isAtEnd = event.deltaY < 0 ? element.scrollLeft <= 0 : element.scrollLeft >= overflow - 1;
    if (overflow <= 0 || isAtEnd) return;
    event.preventDefault();
    element.scrollLeft += event.deltaY;
  };
  element.addEventListener("wheel", onWheel, { passive: false });
  return () => element.removeEventListener("wheel", onWheel);
}

/** For an element that has a ref of its own already. */
export function useHorizontalWheelScroll(ref: RefObject<HTMLElement | null>): void {
  useEffect(() => attachHorizontalWheelScroll(ref.current), [ref]);
}
