import { type RefObject, useLayoutEffect, useMemo } from "react";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface Place {
  itemId: string;
  top: number;
}

/** Less than a row: a finger that only meant to tap may have moved the list so far. */
const NEAR_TOP_PX = 60;

/** Outlives the list, which goes away with each chat that is opened from it. */
const places = new Map<string, Place>();
registerResetStep(() => places.clear());

const topOf = (scroller: HTMLElement | null, itemId: string) =>
  scroller?.querySelector(`[data-item-id="${CSS.escape(itemId)}"]`)?.getBoundingClientRect().top;

/** Whoever comes back from a chat finds the list as he left it, with that chat's row in the same place. */
export function useListPlace(
  scroller: RefObject<HTMLElement | null>,
  listKey: string,
  isFilled: boolean,
): { leftItemId: string | undefined; keepPlace(itemId: string): void } {
  const leftItemId = useMemo(() => places.get(listKey)?.itemId, [listKey]);
  useLayoutEffect(() => {
    const place = places.get(listKey);
    if (!isFilled || !place) return;
    places.delete(listKey);
    const top = topOf(scroller.current, place.itemId);
    if (scroller.current && top !== undefined) scroller.current.scrollTop += top - place.top;
  }, [scroller, listKey, isFilled]);
  return {
    leftItemId,
    keepPlace(itemId) {
      const top = topOf(scroller.current, itemId);
      // Whoever leaves from the top comes back to the top, where the chats with news have gone meanwhile.
      const isAtTop = (scroller.current?.scrollTop ?? 0) < NEAR_TOP_PX;
      if (top !== undefined && !isAtTop) places.set(listKey, { itemId, top });
    },
  };
}
