import { useMemo } from "react";
import { useConversationRows } from "@/entities/conversations/rows";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import type { StreamAccess } from "@/entities/streams/access";
import { useKanbanNoStatusColumnVisible } from "@/entities/streams/boardPreferences";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { useKanban } from "@/entities/streams/kanban";
import { listedPins, type PinnedThread, usePinnedThreadsByStream } from "@/entities/streams/pinned";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import type { StreamStatus } from "@/entities/streams/records";
import { copyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { useMarkItemRead } from "@/features/conversation-actions/useMarkItemRead";
import { ChatFiltersPopover } from "@/features/stream-filters/ChatFiltersPopover";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { Button } from "@/shared/ui/Button";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { KanbanSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { BoardSortControl } from "@/widgets/board/BoardSortControl";
import { KanbanBoard } from "@/widgets/board/KanbanBoard";
import { buildKanbanColumns } from "@/widgets/board/kanbanColumns";
import { useKanbanSort } from "@/widgets/board/kanbanSort";
import { useKanbanMoves } from "@/widgets/board/useKanbanMoves";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { BrokenThread } from "./BrokenThread";
import { StreamNoAccess } from "./StreamNoAccess";
import { StreamThreadPane } from "./StreamThreadPane";
import { useStreamEvents } from "./useStreamEvents";
import { useStreamPageActions } from "./useStreamPageActions";

interface StreamBoardPageProps {
  teamId: string;
  streamId: string;
  threadId: string | null;
  access: StreamAccess;
}

const NO_STATUSES: StreamStatus[] = [];
const NO_PINNED: PinnedThread[] = [];

/** The chats of a stream by status, with the open one over the right side. */
export default function StreamBoardPage({ teamId, streamId, threadId, access }: StreamBoardPageProps) {
  const { t } = useI18n();
  const stream = { teamId, streamId };
  const [sort, setSort] = useKanbanSort(stream);
  const filtersApi = useStreamFilters(teamId, streamId);
  const filters = streamFiltersToWire(filtersApi.filters);
  const isFiltered = filters.length > 0;
  const board = useKanban({
    ...stream,
    filters,
    sort: sort.field
      ? { field: sort.field, type: sort.type }
      : { field: "kanban_status_position", type: "ASC" },
  });
  const { data: list, hasNextPage, isError, isFetchNextPageError, refetch } = board;
  const statuses = useStreamStatusesQuery(teamId, streamId);
  const threads = useStreamPageActions({ ...stream, openThreadId: threadId, access, list });
  const { openThread, closeThread, onDeleteThread } = threads;
  useStreamEvents({
    ...stream,
    view: "kanban",
    openThreadId: threadId,
    // A new message may give a chat another place among the sorted ones, or one among those that fit a filter.
    canPatch: () => sort.field === null && !isFiltered,
    onThreadRemoved: threads.onThreadRemoved,
  });

  const { moves, moveThread } = useKanbanMoves(stream);
  const streamIds = useMemo(() => [streamId], [streamId]);
  const pinned = usePinnedThreadsByStream(teamId, streamIds).get(streamId) ?? NO_PINNED;
  const overview = useOverviewStream(stream);
  const rowOf = useConversationRows(teamId);
  const hasNoStatusColumn = useKanbanNoStatusColumnVisible(teamId, streamId);
  const isSorted = sort.field !== null;
  const columns = useMemo(
    () =>
      buildKanbanColumns({
        statuses: statuses.data ?? NO_STATUSES,
        list,
        hasMore: hasNextPage,
        pinned: isFiltered ? listedPins(pinned) : pinned,
        moves,
        hasNoStatusColumn,
        isSorted,
        stream: overview,
        rowOf,
      }),
    [
      statuses.data,
      list,
      hasNextPage,
      pinned,
      isFiltered,
      moves,
      hasNoStatusColumn,
      isSorted,
      overview,
      rowOf,
    ],
  );

  const { mutate: markRead } = useMarkItemRead(teamId);
  const onMarkRead = useStableCallback((id: string) => markRead({ kind: "thread", id, streamId }));
  const onCopyLink = useStableCallback((id: string) => void copyThreadLink(streamId, id));
  const isThreadMaximized = usePanelMaximizeStore((state) => state.isThreadMaximized);
  const hasFailed = (isError && !isFetchNextPageError) || statuses.isError;
  const retry = () => void Promise.all([refetch(), statuses.refetch()]);

  // Administrators may open every stream, so that only its chats tell that it is gone or closed to them.
  if (isAccessLostError(board.error) && board.isFetchedAfterMount) {
    return <StreamNoAccess teamId={teamId} hasOpenChat={threadId !== null} />;
  }
  return (
    <div
      className={mergeClassNames(
        "@container relative flex h-full flex-col overflow-hidden",
        threadId && "[--peek-width:min(100%-96px,max(60%,760px))]",
      )}
    >
      <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={threads.leaveStream}>
        <BoardSortControl sort={sort} onChange={setSort} />
        <ChatFiltersPopover {...stream} />
      </StreamPanelHeader>
      {hasFailed && list && <RefreshFailedBanner onRetry={retry} />}
      {list?.partial && !hasFailed && (
        <p className="flex items-center gap-2 px-2 text-muted-foreground text-xs">
          {t("Список может быть неполным — часть серверов не ответила.")}
          <Button variant="ghost" size="sm" onClick={retry}>
            {t("Обновить")}
          </Button>
        </p>
      )}
      <div className="min-h-0 flex-1">
        {list && statuses.data ? (
          <KanbanBoard
            {...stream}
            columns={columns}
            openThreadId={threadId}
            pagination={{
              hasMore: hasNextPage,
              isLoading: board.isFetching,
              hasFailed: isFetchNextPageError,
              onLoadMore: () => void board.fetchNextPage({ cancelRefetch: false }),
            }}
            onOpen={openThread}
            onMove={(id, column) => void moveThread(id, column)}
            onMarkRead={onMarkRead}
            onCopyLink={onCopyLink}
            onDelete={onDeleteThread}
          />
        ) : hasFailed ? (
          <LoadErrorState className="h-full" title={t("Не удалось загрузить чаты")} onRetry={retry} />
        ) : board.isPaused || statuses.isPaused ? (
          <OfflineNotice className="h-full" />
        ) : (
          <KanbanSkeleton />
        )}
      </div>
      {threadId && (
        <aside
          aria-label={t("Чат")}
          className={mergeClassNames(
            "absolute inset-y-0 right-0 z-panel flex overflow-hidden bg-background transition duration-panel starting:translate-x-6 starting:opacity-0 motion-reduce:starting:translate-x-0",
            isThreadMaximized ? "w-full" : "w-(--peek-width) rounded-l-2xl border-l ps-3 shadow-dialog",
          )}
        >
          <CapturingErrorBoundary key={threadId} fallback={<BrokenThread onClose={closeThread} />}>
            <StreamThreadPane {...{ ...stream, threadId, access, onDeleteThread }} onClose={closeThread} />
          </CapturingErrorBoundary>
        </aside>
      )}
    </div>
  );
}
