import { useLayoutEffect } from "react";

export const suggestionOptionId = (listId: string, index: number) => `${listId}-option-${index}`;

export function useScrollOptionIntoView(listId: string, activeIndex: number): void {
  useLayoutEffect(() => {
    document.getElementById(suggestionOptionId(listId, activeIndex))?.scrollIntoView({ block: "nearest" });
  }, [listId, activeIndex]);
}
