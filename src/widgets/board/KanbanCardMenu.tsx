import type { ReactNode } from "react";
import { ThreadRowMenu } from "@/widgets/lists/ThreadRowMenu";
import type { BoardThread } from "./kanbanColumns";

/** These functions stay the same, so that cards which did not change are not drawn again. */
export interface KanbanCardMenuActions {
  onMarkRead(threadId: string): void;
  onCopyLink(threadId: string): void;
  /** Of those who may. */
  onDelete?(threadId: string): void;
}

interface KanbanCardMenuProps extends KanbanCardMenuActions {
  thread: BoardThread;
  isPinned: boolean;
  onTogglePin: () => void;
  children: ReactNode;
}

/** Around a card: what one can do with its chat without opening it. */
export function KanbanCardMenu({
  thread: { id, title, unreadCount, isMentioned },
  onMarkRead,
  onCopyLink,
  onDelete,
  children,
  ...pin
}: KanbanCardMenuProps) {
  return (
    <ThreadRowMenu
      {...pin}
      title={title}
      onMarkRead={unreadCount > 0 || isMentioned ? () => onMarkRead(id) : undefined}
      onCopyLink={() => onCopyLink(id)}
      onDelete={onDelete && (() => onDelete(id))}
    >
      {children}
    </ThreadRowMenu>
  );
}
