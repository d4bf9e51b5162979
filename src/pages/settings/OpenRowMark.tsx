import { useLayoutEffect, useRef } from "react";
import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";

const GLIDE = { duration: 280, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };

/** Where the mark has just gone from. */
let left: DOMRect | null = null;

/** Behind the row that is open; it glides there from the one that was open before. */
export function OpenRowMark() {
  const ref = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const mark = ref.current;
    if (!mark) return;
    if (left && !prefersReducedMotion()) {
      const { top, height } = mark.getBoundingClientRect();
      const from = { top: `${left.top - top}px`, height: `${left.height}px` };
      mark.animate([from, { top: "0px", height: `${height}px` }], GLIDE);
    }
    return () => {
      left = mark.getBoundingClientRect();
      // What opens later begins in its place.
      queueMicrotask(() => {
        left = null;
      });
    };
  }, []);
  return (
    <span ref={ref} aria-hidden className="is-open-here absolute inset-x-0 top-0 -z-10 h-full rounded-xl" />
  );
}
