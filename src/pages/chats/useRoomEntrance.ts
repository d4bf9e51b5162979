import { useEffect, useState } from "react";
import { consumeViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { useIsViewSliding } from "@/shared/lib/routes/viewSlide";

const LONGEST_WAIT_MS = 450;

/** A heavy page would make the sliding of the views stutter: it comes when they stand still. */
export function useRoomEntrance(): { isReady: boolean; fadesIn: boolean } {
  const [fadesIn] = useState(consumeViewTransitionNavigation);
  const [isReady, setReady] = useState(!fadesIn);
  const isSliding = useIsViewSliding();
  useEffect(() => {
    if (isReady) return;
    const timer = setTimeout(() => setReady(true), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  useEffect(() => {
    if (isReady || isSliding) return;
    const frame = requestAnimationFrame(() => setReady(true));
    return () => cancelAnimationFrame(frame);
  }, [isReady, isSliding]);
  return { isReady, fadesIn };
}
