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

interface ThreadRowMenuProps extends ThreadRowActions {
  isPinned?: boolean;
  children: ReactNode;
}

/** Around a row: what its right click or long press offers. */
export function ThreadRowMenu({ isPinned = false, children, ...actions }: ThreadRowMenuProps) {
  const { menu, openAtPointer } = useMenuPlace();
  if (!Object.values(actions).some(Boolean)) return children;
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard opens the menu on what the row holds */}
      <div onContextMenu={openAtPointer}>{children}</div>
      {menu && <ThreadRowMenuItems {...menu} {...actions} isPinned={isPinned} />}
    </>
  );
}
