import { AppWindow, ChevronRight, Pin } from "lucide-react";
import { memo } from "react";
import { useConversationRow } from "@/entities/conversations/rows";
import { conversationKey } from "@/entities/drafts/store";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import type { StreamStatus } from "@/entities/streams/records";
import { statusBadgeTint } from "@/entities/streams/statusTints";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { threadUnread } from "@/entities/streams/unread";
import type { OverviewStream } from "@/entities/team-overview/records";
import { useThreadPin } from "@/features/conversation/useThreadPin";
import { StatusDot } from "@/features/thread-fields/StatusDot";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TABLE_ROW_CLASS, WIDE_CELL_CLASS, WIDE_TABLE_CELL_CLASS } from "@/shared/ui/panes/boardTableStyles";
import { LastMessage } from "@/widgets/lists/LastMessage";
import { OutboxPendingBadge } from "@/widgets/lists/OutboxPendingBadge";
import { ThreadCallBadge, useIsInThreadCall } from "@/widgets/lists/ThreadCallBadge";
import { useThreadRowMenu } from "@/widgets/lists/ThreadRowMenu";
import { toThreadRow } from "@/widgets/lists/toThreadRow";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { useDraftPreview } from "@/widgets/lists/useDraftPreview";
import { DeadlineChip } from "./DeadlineChip";
import { MemberAvatar } from "./MemberAvatar";
import { MemberStack } from "./MemberStack";

export interface BoardTableRowProps {
  teamId: string;
  streamId: string;
  thread: StreamThreadItem;
  /** As the stream has it, with its colour. */
  status: StreamStatus | undefined;
  stream: OverviewStream | undefined;
  index: number;
  top: number;
  /** Its chat is open beside the table. */
  isActive: boolean;
  mentionLookup?: MentionNameResolver;
  onOpen(threadId: string): void;
  onMarkRead(threadId: string): void;
  onCopyLink(threadId: string): void;
  /** Of those who may. */
  onDelete?(threadId: string): void;
}

export const BoardTableRow = memo(function BoardTableRow({
  teamId,
  streamId,
  thread,
  status,
  stream,
  index,
  top,
  isActive,
  mentionLookup,
  onOpen,
  onMarkRead,
  onCopyLink,
  onDelete,
}: BoardTableRowProps) {
  const { t } = useI18n();
  const { id, deadline, responsibleUser: responsible, users } = thread;
  const row = toThreadRow(thread);
  const { title, callParticipants } = row;
  const conversation = useConversationRow(conversationKey(teamId, id), (known) => known);
  const unread = threadUnread(stream, thread, conversation);
  const isUnread = unread.unreadCount > 0 || unread.isMentioned;
  const { isPinned, togglePin } = useThreadPin({ teamId, streamId, threadId: id, threadTitle: title });
  // The composer of an open chat shows its draft itself.
  const draft = useDraftPreview(id, { enabled: !isActive });
  const { menu, onContextMenu } = useThreadRowMenu({
    isPinned,
    onMarkRead: isUnread ? () => onMarkRead(id) : undefined,
    onCopyLink: () => onCopyLink(id),
    onTogglePin: togglePin,
    onDelete: onDelete && (() => onDelete(id)),
  });
  const isInWindow = useIsDetachedWindowOpen("thread", id);
  const isInCall = useIsInThreadCall(id);
  const isDone = status?.isDoneThreads;
  const statusName = thread.status?.name;
  // Where there is one line for all, what can't wait has it.
  const hasFields = !callParticipants && !draft && Boolean(statusName || deadline !== null);
  return (
    <tr
      data-thread-id={id}
      aria-rowindex={index + 2}
      aria-current={isActive || undefined}
      // Cards and menus over the row are in it only for React.
      onClick={({ currentTarget, target }) => {
        if (target instanceof Node && currentTarget.contains(target)) onOpen(id);
      }}
      onContextMenu={onContextMenu}
      className={mergeClassNames(
        TABLE_ROW_CLASS,
        "group/row absolute cursor-pointer inset-x-0 top-0 h-15 border-border/70 border-t",
        isInCall ? "is-in-call" : isActive ? "is-open-here" : "hover:bg-accent",
      )}
      style={{ transform: `translateY(${top}px)` }}
    >
      <td className="min-w-0">
        <div className="flex items-center gap-1.5">
          {isPinned && (
            <Pin
              role="img"
              aria-label={t("Закреплён")}
              className="size-3 shrink-0 fill-current text-faint-foreground"
            />
          )}
          <button
            type="button"
            title={title}
            className={`scroll-mt-14 scroll-mb-9 truncate text-start outline-none after:pointer-events-none after:absolute after:inset-0 focus-visible:after:focus-ring focus-visible:after:-outline-offset-2 ${isUnread ? "font-semibold" : "font-medium"}`}
          >
            {title}
          </button>
          {isInWindow && (
            <AppWindow
              role="img"
              aria-label={t("Открыт в отдельном окне")}
              className="size-3.5 shrink-0 text-primary"
            />
          )}
          <UnreadBadge
            count={unread.unreadCount}
            isMentioned={unread.isMentioned}
            mentionCount={unread.mentionCount}
            mode={stream?.notifications.type === "MENTIONS" ? "mentions" : "all"}
            className="-my-0.5"
          />
          <OutboxPendingBadge teamId={teamId} threadId={id} />
        </div>
        <div className={mergeClassNames("flex h-5 items-center", hasFields && WIDE_CELL_CLASS)}>
          {callParticipants ? (
            <ThreadCallBadge threadId={id} participants={callParticipants} onOpenThread={onOpen} />
          ) : draft ? (
            <p className="truncate text-muted-foreground text-ui">{draft}</p>
          ) : (
            <LastMessage thread={row} mentionLookup={mentionLookup} />
          )}
        </div>
        {hasFields && (
          <div className="flex h-5 items-center gap-2.5 text-muted-foreground text-xs @min-[440px]:hidden">
            {statusName && (
              <span className="flex min-w-0 items-center gap-1.5">
                <StatusDot color={status?.color} />
                <span className="truncate">{statusName}</span>
              </span>
            )}
            {deadline !== null && <DeadlineChip deadline={deadline} isDone={isDone} />}
          </div>
        )}
      </td>
      <td className={WIDE_TABLE_CELL_CLASS}>
        {responsible?.name && (
          <span className="flex items-center gap-2 text-ui">
            <MemberAvatar {...responsible} />
            <span className="truncate">{responsible.name}</span>
          </span>
        )}
      </td>
      <td className={WIDE_TABLE_CELL_CLASS}>
        <MemberStack members={users} />
      </td>
      <td className={WIDE_CELL_CLASS}>
        {statusName && (
          <Badge
            className="h-6 max-w-full shrink gap-1.5 px-2.5 text-foreground"
            style={{ backgroundColor: statusBadgeTint(status?.color) }}
          >
            <StatusDot color={status?.color} />
            <span className="truncate">{statusName}</span>
          </Badge>
        )}
      </td>
      <td className={WIDE_CELL_CLASS}>
        {deadline !== null && <DeadlineChip deadline={deadline} isDone={isDone} />}
      </td>
      <td aria-hidden className={WIDE_TABLE_CELL_CLASS}>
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
