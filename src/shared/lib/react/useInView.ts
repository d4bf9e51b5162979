import { useCallback, useRef, useState } from "react";

interface InViewOptions {
  /** What scrolls; the window when there is none. */
  root?: Element | null;
  rootMargin?: string;
  /** Once seen, always seen: for what is loaded only when somebody comes near it. */
  freezeOnceVisible?: boolean;
  /** What only flies past in a quick scroll counts as not seen: it must stay for so long. */
  stayMs?: number;
}

/** Whether the element that gets the ref is on screen. */
export function useInView({
  root = null,
  rootMargin = "50px",
  freezeOnceVisible = false,
  stayMs = 0,
}: InViewOptions = {}) {
  const [isVisible, setVisible] = useState(false);
  const isFrozen = useRef(false);
  const ref = useCallback(
    (element: Element | null) => {
      if (!element || isFrozen.current) return;
      let staying: ReturnType<typeof setTimeout> | undefined;
      let hasStayed = stayMs === 0;
      const observer = new IntersectionObserver(
        (entries) => {
          clearTimeout(staying);
          // A busy page gets several entries at once, the oldest first.
          const isInView = entries.at(-1)?.isIntersecting ?? false;
          if (isInView && !hasStayed) {
            staying = setTimeout(lookAgain, stayMs);
            return;
          }
          hasStayed = stayMs === 0;
          setVisible(isInView);
          if (!isInView || !freezeOnceVisible) return;
          isFrozen.current = true;
          observer.disconnect();
        },
        // The second margin counts where the element scrolls inside the root.
        { root, rootMargin, scrollMargin: rootMargin },
      );
      // The element may be gone since, and a busy page not have heard of it: observed anew, it is reported as it is now.
      const lookAgain = () => {
        hasStayed = true;
        observer.unobserve(element);
        observer.observe(element);
      };
      observer.observe(element);
      return () => {
        clearTimeout(staying);
        observer.disconnect();
      };
    },
    [root, rootMargin, freezeOnceVisible, stayMs],
  );
  return [ref, isVisible] as const;
}
