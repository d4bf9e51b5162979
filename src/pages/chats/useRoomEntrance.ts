import { useEffect, useState } from "react";
import { consumeViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { useIsViewSliding } from "@/shared/lib/routes/viewSlide";

const LONGEST_WAIT_MS = 450;
const FADE_MS = 200;

/**
 * A heavy page would make the sliding of the views stutter: it comes when they stand still. Until then a placeholder
 * has its place, and fades over it.
 */
export function useRoomEntrance(): { isReady: boolean; hasPlaceholder: boolean } {
  const [hasPlaceholder, setPlaceholder] = useState(consumeViewTransitionNavigation);
  const [isReady, setReady] = useState(!hasPlaceholder);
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
  useEffect(() => {
    if (!isReady) return;
    const timer = setTimeout(() => setPlaceholder(false), FADE_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  return { isReady, hasPlaceholder };
}
