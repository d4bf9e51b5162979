import { useMemo, useRef, useState } from "react";
import { useOverviewStream } from "@/entities/streams/chatLists";
import type { useKanban } from "@/entities/streams/kanban";
import { useStreamMentionLookup } from "@/entities/streams/mentionLookup";
import { listedPins, type PinnedThread, usePinnedThreadsByStream } from "@/entities/streams/pinned";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import type { StreamStatus } from "@/entities/streams/records";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { copyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { useMarkItemRead } from "@/features/conversation-actions/useMarkItemRead";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { Button } from "@/shared/ui/Button";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { BoardTableSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { BoardTable } from "@/widgets/board/BoardTable";
import { StreamThreadsPane } from "@/widgets/board/StreamThreadsPane";
import { orderTableThreads, type TableSortState } from "@/widgets/board/tableSort";
import { buildStatusChips, StatusRail } from "@/widgets/stream-header/StatusRail";

interface StreamTableProps {
  teamId: string;
  streamId: string;
  chats: ReturnType<typeof useKanban>;
  sort: TableSortState;
  onSort(sort: TableSortState): void;
  isFiltered: boolean;
  openThreadId: string | null;
  onOpenThread(threadId: string): void;
  /** Of those who may. */
  onDeleteThread?(threadId: string): void;
}

const NO_STATUSES: StreamStatus[] = [];
const NO_THREADS: StreamThreadItem[] = [];
const NO_PINNED: PinnedThread[] = [];

/** The chats of a stream as a table; on phones as cards, which the statuses narrow. */
export function StreamTable({
  teamId,
  streamId,
  chats,
  sort,
  onSort,
  isFiltered,
  openThreadId,
  onOpenThread,
  onDeleteThread,
}: StreamTableProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { data, isError, isFetchNextPageError, refetch } = chats;
  const statuses = useStreamStatusesQuery(teamId, streamId).data ?? NO_STATUSES;
  const chips = useMemo(() => buildStatusChips(statuses, data), [statuses, data]);
  const [chosenStatusId, chooseStatus] = useState<string | null>(null);
  // An administrator may have taken the chosen one away.
  const statusId = isMobile && chips.some(({ id }) => id === chosenStatusId) ? chosenStatusId : null;

  const loaded = data?.threads ?? NO_THREADS;
  const streamIds = useMemo(() => [streamId], [streamId]);
  const pinned = usePinnedThreadsByStream(teamId, streamIds).get(streamId) ?? NO_PINNED;
  const threads = useMemo(() => {
    const ordered = orderTableThreads({
      ...{ threads: loaded, sort },
      pinned: isFiltered ? listedPins(pinned) : pinned,
    });
    return statusId === null ? ordered : ordered.filter(({ status }) => status?.id === statusId);
  }, [loaded, pinned, isFiltered, sort, statusId]);

  const stream = useOverviewStream({ teamId, streamId });
  const mentionLookup = useStreamMentionLookup({ teamId, streamId });
  const { mutate: markRead } = useMarkItemRead(teamId);
  const onMarkRead = useStableCallback((id: string) => markRead({ kind: "thread", id, streamId }));
  const onCopyLink = useStableCallback((id: string) => void copyThreadLink(streamId, id));
  const shownThreadId = useRef<string>(null);

  const hasFailed = isError && !isFetchNextPageError;
  const retry = () => void refetch();
  if (hasFailed && !data) {
    return <LoadErrorState className="h-full" title={t("Не удалось загрузить чаты")} onRetry={retry} />;
  }
  if (chats.isPending && chats.isPaused) return <OfflineNotice className="h-full" />;

  if (chats.isPending && !isMobile) return <BoardTableSkeleton />;

  const list = {
    ...{ teamId, streamId, threads, stream, openThreadId, onOpenThread },
    pagination: {
      hasMore: chats.isPending || chats.hasNextPage,
      isLoading: chats.isPending || chats.isFetching,
      hasFailed: isFetchNextPageError,
      onLoadMore: () => void chats.fetchNextPage({ cancelRefetch: false }),
    },
    ...(isFiltered && {
      emptyTitle: t("Ничего не найдено"),
      emptyDescription: t("Ни один чат не подходит под фильтры"),
    }),
  };
  return (
    <div className="flex h-full flex-col">
      {hasFailed && <RefreshFailedBanner onRetry={retry} />}
      {data?.partial && !hasFailed && (
        <p className="flex items-center gap-2 px-2 text-muted-foreground text-xs">
          {t("Список может быть неполным — часть серверов не ответила.")}
          <Button variant="ghost" size="sm" onClick={retry}>
            {t("Обновить")}
          </Button>
        </p>
      )}
      {isMobile ? (
        <>
          <StatusRail chips={chips} activeStatusId={statusId} onSelect={chooseStatus} />
          {/* Each status has cards of its own, which begin at their top. */}
          <StreamThreadsPane key={statusId} emptyTitle={t("Пусто")} {...list} shownThreadId={shownThreadId} />
        </>
      ) : (
        <div className="min-h-0 flex-1">
          <BoardTable
            {...{ ...list, statuses, sort, onSort, mentionLookup, onMarkRead, onCopyLink }}
            onDelete={onDeleteThread}
          />
        </div>
      )}
    </div>
  );
}
