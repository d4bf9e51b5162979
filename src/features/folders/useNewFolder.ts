import { useEffect, useEffectEvent, useRef } from "react";

/** A folder that was just made stands last, where it may be out of sight. */
export function useNewFolder(folderCount: number, show: () => void): void {
  const shownCount = useRef(folderCount);
  const showLast = useEffectEvent(show);
  useEffect(() => {
    // At first there is none, as they load.
    const isNew = shownCount.current > 0 && folderCount > shownCount.current;
    shownCount.current = folderCount;
    if (isNew) showLast();
  }, [folderCount]);
}
