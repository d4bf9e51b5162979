import type { ReactNode } from "react";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";

const ThreadRowMenuItems = lazyAfterStart(() => import("./ThreadRowMenuItems"));

/** Each action is offered only when it is given. */
export interface ThreadRowActions {
  onMarkRead?: () => void;
  onCopyLink?: () => void;
  onTogglePin?: () => void;
  onDelete?: () => void;
}

/** For a row that can't stand in another element, see `ThreadRowMenu`. */
export function useThreadRowMenu({
  isPinned = false,
  ...actions
}: ThreadRowActions & { isPinned?: boolean }) {
  const { menu, openAtPointer } = useMenuPlace();
  return {
    onContextMenu: Object.values(actions).some(Boolean) ? openAtPointer : undefined,
    menu: menu && <ThreadRowMenuItems {...menu} {...actions} isPinned={isPinned} />,
  };
}

interface ThreadRowMenuProps extends ThreadRowActions {
  isPinned?: boolean;
  children: ReactNode;
}

/** Around a row: what its right click or long press offers. */
export function ThreadRowMenu({ children, ...row }: ThreadRowMenuProps) {
  const { menu, onContextMenu } = useThreadRowMenu(row);
  if (!onContextMenu) return children;
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard opens the menu on what the row holds */}
      <div onContextMenu={onContextMenu}>{children}</div>
      {menu}
    </>
  );
}
