import { useCallback, useRef, useState } from "react";

interface InViewOptions {
  /** What scrolls; the window when there is none. */
  root?: Element | null;
  rootMargin?: string;
  /** Once seen, always seen: for what is loaded only when somebody comes near it. */
  freezeOnceVisible?: boolean;
}

/** Whether the element that gets the ref is on screen. */
export function useInView({
  root = null,
  rootMargin = "50px",
  freezeOnceVisible = false,
}: InViewOptions = {}) {
  const [isVisible, setVisible] = useState(false);
  const isFrozen = useRef(false);
  const ref = useCallback(
    (element: Element | null) => {
      if (!element || isFrozen.current) return;
      const observer = new IntersectionObserver(
        (entries) => {
          // A busy page gets several entries at once, the oldest first.
          const isInView = entries.at(-1)?.isIntersecting ?? false;
          setVisible(isInView);
          if (!isInView || !freezeOnceVisible) return;
          isFrozen.current = true;
          observer.disconnect();
        },
        // The second margin counts where the element scrolls inside the root.
        { root, rootMargin, scrollMargin: rootMargin },
      );
      observer.observe(element);
      return () => observer.disconnect();
    },
    [root, rootMargin, freezeOnceVisible],
  );
  return [ref, isVisible] as const;
}
