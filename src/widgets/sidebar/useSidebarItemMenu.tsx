import { type MouseEvent, Suspense, useState } from "react";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { type SidebarItem, sidebarItemKey } from "@/features/sidebar-items/items";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";

const SidebarItemMenu = lazyAfterStart(() => import("./SidebarItemMenu"));

/**
 * What a right click or a long press on a row offers. One menu serves the whole list: `listProps` go to the element
 * around the rows, which are marked with their `data-flip-key`.
 */
export function useSidebarItemMenu(teamId: string | null | undefined, items: readonly SidebarItem[]) {
  const isAvailable = useFoldersAvailable(teamId);
  const { menu, openAtPointer } = useMenuPlace();
  const [chosen, setChosen] = useState<{ key: string; row: HTMLElement | null } | null>(null);
  const { touchHandlers, interceptClick } = useLongPressContextMenu(isAvailable);
  const findItem = (key: string | undefined) => items.find((item) => key && sidebarItemKey(item) === key);

  const openMenu = (event: MouseEvent) => {
    const row = event.target instanceof Element && event.target.closest<HTMLElement>("[data-flip-key]");
    const item = row && findItem(row.dataset.flipKey);
    if (!item) return;
    setChosen({ key: sidebarItemKey(item), row: row.querySelector<HTMLElement>("[data-item-id]") });
    openAtPointer(event);
  };
  // A dialog that was opened from the menu keeps the focus, and a finger needs none.
  const returnFocus = () =>
    wasLastInputFinger() || document.activeElement?.closest('[data-slot="dialog-content"]')
      ? false
      : chosen?.row;
  const item = menu && findItem(chosen?.key);
  return {
    listProps: isAvailable
      ? { ...touchHandlers, onContextMenu: openMenu, onClickCapture: interceptClick }
      : undefined,
    menu: teamId && item && (
      <Suspense>
        <SidebarItemMenu {...menu} teamId={teamId} item={item} finalFocus={returnFocus} />
      </Suspense>
    ),
  };
}
