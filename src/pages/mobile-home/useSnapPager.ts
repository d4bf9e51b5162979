import { useEffectEvent, useLayoutEffect, useRef } from "react";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { isPageRightToLeft } from "@/shared/lib/text/direction";

interface SnapPagerOptions {
  activeIndex: number;
  pageCount: number;
  onIndexChange: (index: number) => void;
}

/** Keeps a row of full-width pages and the number of the shown one in step, whichever of them moves. */
export function useSnapPager({ activeIndex, pageCount, onIndexChange }: SnapPagerOptions) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  // The pages that it passes on the way, however long that takes, were not chosen by anybody.
  const isOnItsWay = useRef(false);
  const isPlaced = useRef(false);
  const prefersReducedMotion = usePrefersReducedMotion();

  const shownIndex = ({ scrollLeft, clientWidth }: HTMLElement) =>
    Math.min(Math.round(Math.abs(scrollLeft) / clientWidth), pageCount - 1);

  const show = useEffectEvent((index: number) => {
    const scroller = scrollerRef.current;
    const slides = isPlaced.current && !prefersReducedMotion;
    isPlaced.current = true;
    // A swipe that has chosen this page goes on by itself.
    if (!scroller?.clientWidth || (!isOnItsWay.current && shownIndex(scroller) === index)) return;
    isOnItsWay.current = true;
    const left = (isPageRightToLeft() ? -index : index) * scroller.clientWidth;
    scroller.scrollTo({ left, behavior: slides ? "smooth" : "instant" });
  });
  // Before the browser tells of the scroll that a removed page causes.
  useLayoutEffect(() => show(activeIndex), [activeIndex]);

  const handleScroll = () => {
    const scroller = scrollerRef.current;
    if (!scroller?.clientWidth) return;
    const index = shownIndex(scroller);
    if (index === activeIndex) isOnItsWay.current = false;
    else if (!isOnItsWay.current) onIndexChange(index);
  };
  /** The user may take the pages over on their way. */
  const handleGrab = () => {
    isOnItsWay.current = false;
  };
  return { scrollerRef, handleScroll, handleGrab };
}
