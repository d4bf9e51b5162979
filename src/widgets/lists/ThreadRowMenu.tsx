import type { ReactNode } from "react";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";
import { ROW_OF_MENU_CLASS, useKeepsRowsSteady } from "./steadyRows";

const ThreadRowMenuItems = lazyAfterStart(() => import("./ThreadRowMenuItems"));

/** Each action is offered only when it is given. */
export interface ThreadRowActions {
  onMarkRead?: () => void;
  onCopyLink?: () => void;
  onTogglePin?: () => void;
  onDelete?: () => void;
}

interface MenuOfRow extends ThreadRowActions {
  /** Of the chat. */
  title: string;
  isPinned?: boolean;
}

/** For a row that can't stand in another element, see `ThreadRowMenu`. */
export function useThreadRowMenu({ title, isPinned = false, ...actions }: MenuOfRow) {
  const { menu, openAtPointer } = useMenuPlace();
  const isOpen = menu?.isOpen === true;
  useKeepsRowsSteady(isOpen);
  return {
    onContextMenu: Object.values(actions).some(Boolean) ? openAtPointer : undefined,
    markClass: isOpen && ROW_OF_MENU_CLASS,
    menu: menu && <ThreadRowMenuItems {...menu} {...actions} title={title} isPinned={isPinned} />,
  };
}

/** Around a row: what its right click or long press offers. */
export function ThreadRowMenu({ children, ...row }: MenuOfRow & { children: ReactNode }) {
  const { menu, markClass, onContextMenu } = useThreadRowMenu(row);
  if (!onContextMenu) return children;
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard opens the menu on what the row holds */}
      <div onContextMenu={onContextMenu} className={markClass ? `relative ${markClass}` : undefined}>
        {children}
      </div>
      {menu}
    </>
  );
}
