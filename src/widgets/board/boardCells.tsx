/*
 * Draws the cells of the table of a stream's chats. `BOARD_CELLS` finds the cell by the id of its
 * column, and every cell gets the same props, of which it takes what it needs. The title cell does
 * more than the others: its second line shows a call, a draft or the last message, and in a narrow
 * table it takes over the status and the deadline, whose columns are hidden there.
 */
import { AppWindow, Pin } from "lucide-react";
import type { ReactNode } from "react";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import type { StreamStatus } from "@/entities/streams/records";
import { statusBadgeTint } from "@/entities/streams/statusTints";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import type { ThreadUnread } from "@/entities/streams/unread";
import type { OverviewStream } from "@/entities/team-overview/records";
import { StatusDot } from "@/features/thread-fields/StatusDot";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { LastMessage } from "@/widgets/lists/LastMessage";
import { OutboxPendingBadge } from "@/widgets/lists/OutboxPendingBadge";
import { ThreadCallBadge } from "@/widgets/lists/ThreadCallBadge";
import type { toThreadRow } from "@/widgets/lists/toThreadRow";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { useDraftPreview } from "@/widgets/lists/useDraftPreview";
import type { BoardColumnId } from "./columns";
import { DeadlineChip } from "./DeadlineChip";
import { MemberAvatar } from "./MemberAvatar";
import { MemberStack } from "./MemberStack";

/** What is known of a chat in the table. */
export interface BoardCellProps {
  teamId: string;
  thread: StreamThreadItem;
  row: ReturnType<typeof toThreadRow>;
  /** As the stream has it, with its colour. */
  status: StreamStatus | undefined;
  /**
   * The cells read only its notification type: "MENTIONS" puts the unread badge into its
   * "mentions" mode, anything else, also no stream, into "all".
   */
  stream: OverviewStream | undefined;
  unread: ThreadUnread;
  isPinned: boolean;
  /** The chat is open beside the table. */
  isActive: boolean;
  mentionLookup?: MentionNameResolver;
  /**
   * Among the cells only the call badge in the title gets it.
   */
  onOpen(threadId: string): void;
}

/**
 * The `Record` type makes a column without a cell a type error. The entries are plain functions
 * and not components, so they must not call hooks themselves; where there is nothing to show, they
 * return a value that React draws as nothing.
 */
export const BOARD_CELLS: Record<BoardColumnId, (chat: BoardCellProps) => ReactNode> = {
  // An element and not a call of the function, so that the hooks of `TitleCell` belong to a
  // component of its own.
  title: (chat) => <TitleCell {...chat} />,
  // Without a person or a name the cell stays empty. The avatar finds the picture by the id in the
  // members store.
  responsible: ({ thread: { responsibleUser: responsible } }) =>
    responsible?.name && (
      <span className="flex items-center gap-2 text-ui">
        <MemberAvatar {...responsible} />
        <span className="truncate">{responsible.name}</span>
      </span>
    ),
  participants: ({ thread }) => <MemberStack members={thread.users} />,
  // The name comes from the chat and the colour from the stream's status, so a status that the
  // stream doesn't have still shows its name, only without a colour of its own.
  status: ({ thread, status }) =>
    thread.status?.name && (
      <Badge
        className="h-6 max-w-full shrink gap-1.5 px-2.5 text-foreground"
        style={{ backgroundColor: statusBadgeTint(status?.color) }}
      >
        <StatusDot color={status?.color} />
        <span className="truncate">{thread.status.name}</span>
      </Badge>
    ),
  // Compared with null because a deadline of 0 is a number too: with a plain `deadline &&` React
  // would print "0" in place of the chip.
  deadline: ({ thread: { deadline }, status }) =>
    deadline !== null && <DeadlineChip deadline={deadline} isDone={status?.isDoneThreads} />,
};

/**
 * The first line holds the title and its marks. The second has room for one thing: a running call
 * goes before a draft, and a draft before the last message.
 */
function TitleCell({
  teamId,
  thread: { id, deadline, status: own },
  row,
  status,
  stream,
  unread,
  isPinned,
  isActive,
  mentionLookup,
  onOpen,
}: BoardCellProps) {
  const { t } = useI18n();
  const { title, callParticipants } = row;
  // The composer of an open chat shows its draft itself.
  const draft = useDraftPreview(id, { enabled: !isActive });
  const isInWindow = useIsDetachedWindowOpen("thread", id);
  // A mention makes the title bold even when the unread count is 0.
  const isUnread = unread.unreadCount > 0 || unread.isMentioned;
  const statusName = own?.name;
  // Where there is one line for all, what can't wait has it.
  const hasFields = !callParticipants && !draft && Boolean(statusName || deadline !== null);
  // With `hasFields`, the two second lines take turns: below 27.5rem the last message hides and
  // the status and deadline show, from there on the other way round. The limit is the one at which
  // the status and deadline columns appear in `DEFAULT_BOARD_COLUMNS`, so change them together, or
  // the fields would show twice or not at all. A call or a draft leaves `hasFields` false and so
  // keeps its line at any width.
  return (
    <>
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
      <div className={mergeClassNames("flex h-5 items-center", hasFields && "@max-[27.5rem]:hidden")}>
        {callParticipants ? (
          <ThreadCallBadge threadId={id} participants={callParticipants} onOpenThread={onOpen} />
        ) : draft ? (
          <p className="truncate text-muted-foreground text-ui">{draft}</p>
        ) : (
          <LastMessage thread={row} mentionLookup={mentionLookup} />
        )}
      </div>
      {hasFields && (
        <div className="flex h-5 items-center gap-2.5 text-muted-foreground text-xs @min-[27.5rem]:hidden">
          {statusName && (
            <span className="flex min-w-0 items-center gap-1.5">
              <StatusDot color={status?.color} />
              <span className="truncate">{statusName}</span>
            </span>
          )}
          {deadline !== null && <DeadlineChip deadline={deadline} isDone={status?.isDoneThreads} />}
        </div>
      )}
    </>
  );
}
