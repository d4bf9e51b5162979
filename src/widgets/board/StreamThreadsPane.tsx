/*
 * Shows a stream's chats as one scrolling list of cards, with a skeleton, an empty state and a
 * retry for pages that failed to load. The pane first fixes the order of the chats, then gives
 * them to the scroller, whose `list` tells `VirtualThreadRows` which cards to draw. Each card
 * joins its thread with the conversation row it subscribes to, and `toBoardThread` makes of both
 * what `KanbanCard` and its menu show. Opening a chat goes back through the scroller, not straight
 * to the caller.
 */
import { MessageSquare } from "lucide-react";
import { memo, type RefObject } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { useConversationRow } from "@/entities/conversations/rows";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import type { OverviewStream } from "@/entities/team-overview/records";
import { useThreadPin } from "@/features/conversation/useThreadPin";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { EmptyState } from "@/shared/ui/EmptyState";
import { PullToRefreshIndicator } from "@/shared/ui/PullToRefreshIndicator";
import { BoardCardsSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { usePullToRefresh } from "@/shared/ui/usePullToRefresh";
import { OutboxPendingBadge } from "@/widgets/lists/OutboxPendingBadge";
import { useOrderHeldByMenu } from "@/widgets/lists/steadyRows";
import { LoadMoreFailure, type ThreadsPagination } from "@/widgets/lists/threadsPagination";
import { useDraftPreview } from "@/widgets/lists/useDraftPreview";
import { useThreadScroller } from "@/widgets/lists/useThreadScroller";
import { VirtualThreadRows } from "@/widgets/lists/VirtualThreadRows";
import { KanbanCard } from "./KanbanCard";
import { KanbanCardMenu, type KanbanCardMenuActions } from "./KanbanCardMenu";
import { toBoardThread } from "./kanbanColumns";

const CARD_PX = 104;
/**
 * Doubled, it is also the padding at the end of the list (16 px), so a change here moves both.
 */
const GAP_PX = 8;

interface StreamThreadsPaneProps extends KanbanCardMenuActions {
  teamId: string;
  streamId: string;
  /** In the order in which they are shown. */
  threads: StreamThreadItem[];
  stream: OverviewStream | undefined;
  pagination: ThreadsPagination;
  openThreadId: string | null;
  /** The chat whose card was shown last. The caller keeps it, so that the cards of another status begin at their top. */
  shownThreadId: RefObject<string | null>;
  onOpenThread(threadId: string): void;
  /** The list was pulled down. */
  onRefresh(): Promise<unknown>;
  emptyTitle: string;
  emptyDescription?: string;
}

/** The chats of a stream where neither columns nor a table have room. */
export function StreamThreadsPane({
  threads: sortedThreads,
  stream,
  onRefresh,
  emptyTitle,
  emptyDescription,
  onMarkRead,
  onCopyLink,
  onDelete,
  ...place
}: StreamThreadsPaneProps) {
  // What is left in `place` goes to the scroller whole. The menu actions are taken out by name
  // above, so that they reach the cards and not the scroller.
  const { teamId, streamId, openThreadId, pagination } = place;
  // Everything below must use this list and not `sortedThreads`: the scroller counts its rows by
  // it, and other rows would be drawn than those it measured.
  const threads = useOrderHeldByMenu(sortedThreads, ({ id }) => id);
  const { list, scrollerProps, openThread } = useThreadScroller({
    ...place,
    threads,
    rowPx: CARD_PX,
    gapPx: GAP_PX,
    paddingEndPx: 2 * GAP_PX,
  });
  const { hasMore, hasFailed } = pagination;
  // A failed load without chats is not empty: the retry stands in the list, which would not be
  // drawn otherwise.
  const isEmpty = threads.length === 0 && !hasFailed;
  // Stands above the early returns, as hooks must run in the same order on each render. The last
  // argument is false while the scrolling element is not drawn.
  const pull = usePullToRefresh(scrollerProps.ref, onRefresh, !isEmpty);
  if (isEmpty) {
    // No chats, but more to load: nothing can be said to be empty yet.
    if (hasMore) return <BoardCardsSkeleton />;
    return <EmptyState icon={MessageSquare} title={emptyTitle} description={emptyDescription} />;
  }
  // While there are more pages the total is -1, as the full number is not known; with 40 chats and
  // no more pages it is 40.
  return (
    <div
      {...scrollerProps}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-2 pb-[calc(--spacing(2)+env(safe-area-inset-bottom))]"
    >
      <PullToRefreshIndicator {...pull} />
      <VirtualThreadRows list={list} threads={threads} total={hasMore ? -1 : threads.length}>
        {(thread) => (
          <ThreadCard
            teamId={teamId}
            streamId={streamId}
            thread={thread}
            stream={stream}
            isActive={thread.id === openThreadId}
            onOpen={openThread}
            onMarkRead={onMarkRead}
            onCopyLink={onCopyLink}
            onDelete={onDelete}
          />
        )}
      </VirtualThreadRows>
      {hasFailed && <LoadMoreFailure onRetry={pagination.onLoadMore} />}
    </div>
  );
}

interface ThreadCardProps extends KanbanCardMenuActions {
  teamId: string;
  streamId: string;
  thread: StreamThreadItem;
  stream: OverviewStream | undefined;
  isActive: boolean;
  onOpen(threadId: string): void;
}

/**
 * Gets `isActive` and not the id of the open chat, so that opening another chat changes this prop
 * for just the two cards concerned and `memo` can skip the others.
 */
const ThreadCard = memo(function ThreadCard({
  teamId,
  streamId,
  thread,
  stream,
  isActive,
  onOpen,
  ...actions
}: ThreadCardProps) {
  const { id: threadId, title: threadTitle } = thread;
  // Each card subscribes to its own row, so news of one chat need not draw the whole list again.
  const conversation = useConversationRow(conversationKey(teamId, threadId), (row) => row);
  const draft = useDraftPreview(threadId, { enabled: !isActive });
  const { isPinned, togglePin } = useThreadPin({ teamId, streamId, threadId, threadTitle });
  const { touchHandlers, interceptClick } = useLongPressContextMenu(true);
  // `rowOf` can ignore the id it is given, as it is asked for this one thread only.
  const card = toBoardThread(thread, { stream, rowOf: () => conversation });
  return (
    <KanbanCardMenu {...actions} thread={card} isPinned={isPinned} onTogglePin={togglePin}>
      <div
        {...touchHandlers}
        onClickCapture={interceptClick}
        className="select-none [-webkit-touch-callout:none]"
      >
        <KanbanCard thread={card} isActive={isActive} isPinned={isPinned} onOpen={onOpen}>
          {draft && <p className="truncate text-muted-foreground text-ui">{draft}</p>}
          <OutboxPendingBadge teamId={teamId} threadId={threadId} />
        </KanbanCard>
      </div>
    </KanbanCardMenu>
  );
});
