import { Activity, useMemo, useState } from "react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import type { StreamAccess } from "@/entities/streams/access";
import { useKanban } from "@/entities/streams/kanban";
import { ChatFiltersPopover } from "@/features/stream-filters/ChatFiltersPopover";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { BoardSortControl } from "@/widgets/board/BoardSortControl";
import { useKanbanSort } from "@/widgets/board/kanbanSort";
import { type SortDirection, type TableSortState, tableServiceSort } from "@/widgets/board/tableSort";
import { MobileStreamHeader } from "@/widgets/stream-header/MobileStreamHeader";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { BrokenThread } from "./BrokenThread";
import { StreamNoAccess } from "./StreamNoAccess";
import { StreamTable } from "./StreamTable";
import { StreamThreadPane } from "./StreamThreadPane";
import { useStreamEvents } from "./useStreamEvents";
import { useStreamPageActions } from "./useStreamPageActions";

interface StreamTablePageProps {
  teamId: string;
  streamId: string;
  threadId: string | null;
  access: StreamAccess;
}

/** The chats of a stream in a table with the open one beside it; on phones one after the other. */
export function StreamTablePage({ teamId, streamId, threadId, access }: StreamTablePageProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const isThreadMaximized = usePanelMaximizeStore((state) => state.isThreadMaximized);
  const [stored, setStored] = useKanbanSort({ teamId, streamId });
  const [responsible, setResponsible] = useState<SortDirection | null>(null);
  const sort: TableSortState = useMemo(() => ({ stored, responsible }), [stored, responsible]);
  const sortBy = (next: TableSortState) => {
    setStored(next.stored);
    setResponsible(next.responsible);
  };
  const filters = streamFiltersToWire(useStreamFilters(teamId, streamId).filters);
  const isFiltered = filters.length > 0;
  const chats = useKanban({ teamId, streamId, filters, sort: tableServiceSort(sort) });

  const { leaveStream, openThread, closeThread, onDeleteThread, isListed, onThreadRemoved } =
    useStreamPageActions({ teamId, streamId, openThreadId: threadId, access, list: chats.data });
  useStreamEvents({
    ...{ teamId, streamId, openThreadId: threadId, onThreadRemoved },
    view: "kanban",
    // By a new message an older chat may come to the top, or one among those that fit a filter.
    canPatch: (id) =>
      isListed(id) && !isFiltered && (responsible !== null || stored.field !== "updated_date"),
  });

  // Administrators may open every stream, so that only its chats tell that it is gone or closed to them.
  if (isAccessLostError(chats.error) && chats.isFetchedAfterMount) {
    return <StreamNoAccess teamId={teamId} hasOpenChat={threadId !== null} />;
  }

  const table = (
    <StreamTable
      {...{ teamId, streamId, chats, sort, isFiltered, onDeleteThread }}
      onSort={sortBy}
      openThreadId={threadId}
      onOpenThread={openThread}
    />
  );
  const sortButton = (
    <BoardSortControl sort={stored} onChange={(next) => sortBy({ stored: next, responsible: null })} />
  );

  // Where there is no room for both, the open chat has it all.
  const besideChat = threadId && (isThreadMaximized ? "hidden" : "@max-3xl:hidden");
  return (
    <div className="@container flex h-full flex-col">
      {!isMobile && (
        <div className={besideChat || undefined}>
          <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={leaveStream}>
            {sortButton}
            <ChatFiltersPopover teamId={teamId} streamId={streamId} />
          </StreamPanelHeader>
        </div>
      )}
      <div
        className={mergeClassNames("flex min-h-0 flex-1", !isThreadMaximized && "@3xl:[--notice-room:0px]")}
      >
        {isMobile ? (
          // Hidden, it keeps its place for the way back.
          <Activity mode={threadId ? "hidden" : "visible"}>
            <div className="flex w-full shrink-0 flex-col">
              <MobileStreamHeader teamId={teamId} streamId={streamId} onBack={leaveStream}>
                {sortButton}
              </MobileStreamHeader>
              <div className="min-h-0 flex-1">{table}</div>
            </div>
          </Activity>
        ) : (
          <section
            aria-label={t("Чаты команды")}
            className={mergeClassNames(
              "shrink-0 pr-3 pb-3",
              threadId ? "w-2/5 min-w-[calc(var(--workspace-column-width)+12px)]" : "w-full",
              besideChat,
            )}
          >
            {table}
          </section>
        )}
        {/* In the same place at every width: a phone that is turned keeps the chat as it is. */}
        {threadId && (
          <div className="flex min-w-0 flex-1">
            <CapturingErrorBoundary key={threadId} fallback={<BrokenThread onClose={closeThread} />}>
              {chats.isLoading ? (
                <ThreadDrawerSkeleton showBackButton={isMobile} />
              ) : (
                <StreamThreadPane
                  {...{ teamId, streamId, threadId, access, onDeleteThread }}
                  onClose={closeThread}
                />
              )}
            </CapturingErrorBoundary>
          </div>
        )}
      </div>
    </div>
  );
}
