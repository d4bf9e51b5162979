import { type MouseEvent, Suspense, useEffect, useRef, useState } from "react";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { type SidebarItem, sidebarItemKey } from "@/features/sidebar-items/items";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { findThreadComposer } from "@/shared/lib/hotkeys/threadComposer";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { isFocusElsewhere } from "@/shared/ui/isFocusElsewhere";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";
import { useKeepsRowsSteady } from "@/widgets/lists/steadyRows";

const SidebarItemMenu = lazyAfterStart(() => import("./SidebarItemMenu"));

/**
 * What a right click or a long press on a row offers. One menu serves the whole list: `listProps` go to the element
 * around the rows, which are marked with their `data-flip-key`. `listFolderId`: see `useItemPin`.
 */
export function useSidebarItemMenu(
  teamId: string | null | undefined,
  items: readonly SidebarItem[],
  listFolderId: string | null | undefined,
) {
  const hasFolders = useFoldersAvailable(teamId);
  // All that a stream or a chat would offer without them stands in its own menu too.
  const hasMenu = ({ kind }: SidebarItem) => hasFolders || (kind !== "stream" && kind !== "chat");
  const isAvailable = items.some(hasMenu);
  const { menu, openAtPointer } = useMenuPlace();
  useKeepsRowsSteady(menu?.isOpen === true);
  const [chosenKey, setChosenKey] = useState<string>();
  /** The chosen row first. */
  const rows = useRef<HTMLElement[]>([]);
  const { touchHandlers, interceptClick } = useLongPressContextMenu(isAvailable);
  const findItem = (key: string | undefined) => items.find((item) => key && sidebarItemKey(item) === key);

  const openMenu = (event: MouseEvent) => {
    const row = event.target instanceof Element && event.target.closest<HTMLElement>("[data-flip-key]");
    const item = row && findItem(row.dataset.flipKey);
    if (!item || !hasMenu(item)) return;
    setChosenKey(sidebarItemKey(item));
    rows.current = withNeighbours(row);
    openAtPointer(event);
  };
  const returnFocus = (closedBy: string) => {
    // A finger needs none.
    if (wasLastInputFinger() || isFocusElsewhere()) return false;
    const row = rows.current.find(({ isConnected }) => isConnected);
    return closedBy === "keyboard" ? (row ?? findThreadComposer()) : (findThreadComposer() ?? row);
  };
  // The row may leave the list only after it has got the focus back.
  useEffect(() => {
    const [row, ...neighbours] = rows.current;
    if (!row || row.isConnected) return;
    rows.current = neighbours.filter(({ isConnected }) => isConnected).slice(0, 1);
    if (document.activeElement === document.body && !wasLastInputFinger())
      rows.current[0]?.focus({ preventScroll: true });
  });
  const item = menu && findItem(chosenKey);
  // Its own menu, or somebody else, may have taken the row out of the list, which would keep its order for ever.
  useEffect(() => {
    if (menu?.isOpen && !item) menu.onClose();
  });
  return {
    /** The row whose menu is open. */
    openKey: menu?.isOpen ? chosenKey : undefined,
    listProps: isAvailable
      ? { ...touchHandlers, onContextMenu: openMenu, onClickCapture: interceptClick }
      : undefined,
    menu: teamId && item && (
      <Suspense>
        <SidebarItemMenu
          {...menu}
          teamId={teamId}
          item={item}
          listFolderId={listFolderId}
          hasFolders={hasFolders}
          finalFocus={returnFocus}
        />
      </Suspense>
    ),
  };
}

const withNeighbours = (row: Element) =>
  [row, row.nextElementSibling, row.previousElementSibling].flatMap(
    (each) => each?.querySelector<HTMLElement>("[role=button], button") ?? [],
  );
