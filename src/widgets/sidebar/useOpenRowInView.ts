import { type RefObject, useEffect, useRef } from "react";

/**
 * What was opened elsewhere, by keys, a search or as a new chat, has its row in view. A row that is clicked stays
 * where it is: whoever opens it from the list calls the function given back.
 */
export function useOpenRowInView(
  list: RefObject<HTMLElement | null>,
  openItemId: string | null,
  /** A new chat is open before the list knows of it. */
  isListed: boolean,
): (itemId: string) => void {
  // The effect also runs when a hidden sidebar is shown again, which keeps its place.
  const shownId = useRef<string>(null);
  useEffect(() => {
    if (openItemId === shownId.current || (openItemId !== null && !isListed)) return;
    shownId.current = openItemId;
    const rows = list.current?.querySelectorAll<HTMLElement>("[data-item-id]") ?? [];
    const row = [...rows].find(({ dataset }) => dataset.itemId === openItemId);
    row?.scrollIntoView({ block: "nearest" });
  }, [list, openItemId, isListed]);
  return (itemId) => {
    shownId.current = itemId;
  };
}
