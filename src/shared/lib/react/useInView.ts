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
      const see = () => {
        setVisible(true);
        if (!freezeOnceVisible) return;
        isFrozen.current = true;
        observer.disconnect();
      };
      const observer = new IntersectionObserver(
        (entries) => {
          clearTimeout(staying);
          // A busy page gets several entries at once, the oldest first.
          if (!entries.at(-1)?.isIntersecting) setVisible(false);
          else if (stayMs > 0) staying = setTimeout(see, stayMs);
          else see();
        },
        // The second margin counts where the element scrolls inside the root.
        { root, rootMargin, scrollMargin: rootMargin },
      );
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
