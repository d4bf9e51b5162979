import { ChevronRight } from "lucide-react";
import { memo, type Ref } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { useConversationRow } from "@/entities/conversations/rows";
import { threadUnread } from "@/entities/streams/unread";
import { useThreadPin } from "@/features/conversation/useThreadPin";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useIsInThreadCall } from "@/widgets/lists/ThreadCallBadge";
import { useThreadRowMenu } from "@/widgets/lists/ThreadRowMenu";
import { toThreadRow } from "@/widgets/lists/toThreadRow";
import { BOARD_CELLS, type BoardCellProps } from "./boardCells";
import { DEFAULT_BOARD_COLUMNS, OPEN_MARK_CLASS, TABLE_ROW_CLASS } from "./columns";

export interface BoardTableRowProps extends Omit<BoardCellProps, "row" | "unread" | "isPinned"> {
  ref?: Ref<HTMLTableRowElement>;
  streamId: string;
  index: number;
  top: number;
  onMarkRead(threadId: string): void;
  onCopyLink(threadId: string): void;
  /** Of those who may. */
  onDelete?(threadId: string): void;
}

export const BoardTableRow = memo(function BoardTableRow({
  ref,
  streamId,
  index,
  top,
  onMarkRead,
  onCopyLink,
  onDelete,
  ...shown
}: BoardTableRowProps) {
  const { teamId, thread, stream, isActive, onOpen } = shown;
  const { id } = thread;
  const row = toThreadRow(thread);
  const conversation = useConversationRow(conversationKey(teamId, id), (known) => known);
  const unread = threadUnread(stream, thread, conversation);
  const { isPinned, togglePin } = useThreadPin({ teamId, streamId, threadId: id, threadTitle: row.title });
  const { menu, markClass, onContextMenu } = useThreadRowMenu({
    title: row.title,
    isPinned,
    onMarkRead: unread.unreadCount > 0 || unread.isMentioned ? () => onMarkRead(id) : undefined,
    onCopyLink: () => onCopyLink(id),
    onTogglePin: togglePin,
    onDelete: onDelete && (() => onDelete(id)),
  });
  const { touchHandlers, interceptClick } = useLongPressContextMenu(true);
  const isInCall = useIsInThreadCall(id);
  const chat = { ...shown, row, unread, isPinned };
  return (
    <tr
      ref={ref}
      data-index={index}
      data-thread-id={id}
      aria-rowindex={index + 2}
      aria-current={isActive || undefined}
      // Cards and menus over the row are in it only for React.
      onClick={({ currentTarget, target }) => {
        if (target instanceof Node && currentTarget.contains(target)) onOpen(id);
      }}
      onContextMenu={onContextMenu}
      onClickCapture={interceptClick}
      {...touchHandlers}
      className={mergeClassNames(
        TABLE_ROW_CLASS,
        "group/row absolute cursor-pointer inset-x-0 top-0 h-15 border-border/70 border-t pointer-coarse:select-none",
        isInCall ? "is-in-call" : isActive ? "is-open-here" : "hover:bg-accent",
        markClass,
      )}
      style={{ transform: `translateY(${top}px)` }}
    >
      {DEFAULT_BOARD_COLUMNS.map((column) => (
        <td key={column.id} className={column.width}>
          {BOARD_CELLS[column.id](chat)}
        </td>
      ))}
      <td aria-hidden className={OPEN_MARK_CLASS}>
        <ChevronRight
          className={mergeClassNames(
            "size-4 text-faint-foreground opacity-0 transition duration-hover group-hover/row:opacity-100",
            isActive && "opacity-100",
          )}
        />
        {menu}
      </td>
    </tr>
  );
});
