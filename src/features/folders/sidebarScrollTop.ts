import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { create } from "zustand";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";

const useScrollTopRequests = create<{ count: number }>()(() => ({ count: 0 }));

/** Whoever chooses a folder looks at its list from the top. */
export const requestSidebarScrollTop = () =>
  useScrollTopRequests.setState(({ count }) => ({ count: count + 1 }));

export function useScrollTopOnRequest(scroller: RefObject<HTMLElement | null>): void {
  const { count } = useScrollTopRequests();
  const behavior = usePrefersReducedMotion() ? "instant" : "smooth";
  const scrollUp = useEffectEvent(() => scroller.current?.scrollTo({ top: 0, behavior }));
  // The effect also runs when a hidden sidebar is shown again.
  const answered = useRef(count);
  useEffect(() => {
    if (answered.current !== count) scrollUp();
    answered.current = count;
  }, [count]);
}
