import { type RefObject, useEffect, useRef } from "react";
import type { SidebarItem } from "@/features/sidebar-items/items";

/**
 * What was opened elsewhere, by keys, a search or as a new chat, has its row in view. A row that is clicked stays
 * where it is: whoever opens it from the list calls the function given back.
 */
export function useOpenRowInView(
  list: RefObject<HTMLElement | null>,
  openItemId: string | null,
  items: readonly SidebarItem[],
): (itemId: string) => void {
  const place = items.findIndex(({ id }) => id === openItemId);
  // The effect also runs when a hidden sidebar is shown again, which keeps its place.
  const shownId = useRef<string>(null);
  const last = useRef({ openItemId, place });
  useEffect(() => {
    const before = last.current;
    last.current = { openItemId, place };
    const findRow = () => {
      const rows = list.current?.querySelectorAll<HTMLElement>("[data-item-id]") ?? [];
      return [...rows].find(({ dataset }) => dataset.itemId === openItemId);
    };
    // A new chat is open before the list knows of it.
    if (openItemId !== shownId.current && (openItemId === null || place >= 0)) {
      shownId.current = openItemId;
      findRow()?.scrollIntoView({ block: "nearest" });
      return;
    }
    // A message takes its row up. Whoever points at the list is about to choose another one there.
    const hasRisen = before.openItemId === openItemId && place >= 0 && place < before.place;
    if (!hasRisen || list.current?.matches(":hover")) return;
    const row = findRow();
    const slides = row?.closest("[data-flip-key]")?.getAnimations() ?? [];
    void Promise.allSettled(slides.map(({ finished }) => finished)).then(() =>
      row?.scrollIntoView({ block: "nearest" }),
    );
  }, [list, openItemId, place]);
  return (itemId) => {
    shownId.current = itemId;
  };
}
