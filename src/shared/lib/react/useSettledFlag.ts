import { useEffect, useRef, useState } from "react";

/**
 * Shows a loading state only when it lasts, and then long enough to be seen.
 * `useDelayedFlag` goes off at once.
 */
export function useSettledFlag(flag: boolean, delayMs = 150, minVisibleMs = 300): boolean {
  const [isShown, setShown] = useState(false);
  const shownAt = useRef(0);
  useEffect(() => {
    if (flag === isShown) return;
    if (flag) {
      const showing = setTimeout(() => {
        shownAt.current = performance.now();
        setShown(true);
      }, delayMs);
      return () => clearTimeout(showing);
    }
    const restMs = minVisibleMs - (performance.now() - shownAt.current);
    if (restMs <= 0) return setShown(false);
    const hiding = setTimeout(() => setShown(false), restMs);
    return () => clearTimeout(hiding);
  }, [flag, delayMs, minVisibleMs, isShown]);
  return isShown;
}
