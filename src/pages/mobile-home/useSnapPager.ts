import { useEffect, useEffectEvent, useRef } from "react";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";

const SCROLL_MS = 400;

/** Keeps a row of full-width pages and the number of the shown one in step, whichever of them moves. */
export function useSnapPager({
  activeIndex,
  pageCount,
  onIndexChange,
}: {
  activeIndex: number;
  pageCount: number;
  onIndexChange: (index: number) => void;
}) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const scrollingUntil = useRef(0);
  const behavior = usePrefersReducedMotion() ? "instant" : "smooth";

  const show = useEffectEvent((index: number) => {
    const scroller = scrollerRef.current;
    if (!scroller) return;
    const left = index * scroller.clientWidth;
    if (Math.abs(scroller.scrollLeft - left) <= 1) return;
    scrollingUntil.current = performance.now() + SCROLL_MS;
    scroller.scrollTo({ left, behavior });
  });
  useEffect(() => show(activeIndex), [activeIndex]);

  const handleScroll = () => {
    const { scrollLeft = 0, clientWidth = 0 } = scrollerRef.current ?? {};
    if (!clientWidth || performance.now() < scrollingUntil.current) return;
    const index = Math.min(Math.max(Math.round(scrollLeft / clientWidth), 0), pageCount - 1);
    if (index !== activeIndex) onIndexChange(index);
  };
  return { scrollerRef, handleScroll };
}
