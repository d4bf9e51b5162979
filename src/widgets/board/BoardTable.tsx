import { ArrowDown, ArrowUp, ChevronsUpDown, Table2 } from "lucide-react";
import { useRef } from "react";
import type { StreamStatus } from "@/entities/streams/records";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { remInPx } from "@/shared/lib/platform/remInPx";
import { EmptyState } from "@/shared/ui/EmptyState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useOrderHeldByMenu } from "@/widgets/lists/steadyRows";
import { LoadMoreFailure, type ThreadsPagination } from "@/widgets/lists/threadsPagination";
import { useThreadScroller } from "@/widgets/lists/useThreadScroller";
import { BoardTableRow, type BoardTableRowProps } from "./BoardTableRow";
import { DEFAULT_BOARD_COLUMNS, OPEN_MARK_CLASS, TABLE_ROW_CLASS } from "./columns";
import { applyTableSortClick, type ColumnSort, type TableSortState, tableSortIndicator } from "./tableSort";

const HEADER_REM = 2.5;
const ROW_REM = 3.75;

interface BoardTableProps
  extends Pick<
    BoardTableRowProps,
    "teamId" | "streamId" | "stream" | "mentionLookup" | "onMarkRead" | "onCopyLink" | "onDelete"
  > {
  /** In the order in which they are shown. */
  threads: StreamThreadItem[];
  statuses: readonly StreamStatus[];
  sort: TableSortState;
  onSort(sort: TableSortState): void;
  pagination: ThreadsPagination;
  openThreadId: string | null;
  onOpenThread(threadId: string): void;
}

/** The chats of a stream with what is known of each; as many columns as there is room for. */
export function BoardTable({
  threads: sortedThreads,
  statuses,
  sort,
  onSort,
  pagination,
  openThreadId,
  onOpenThread,
  ...row
}: BoardTableProps) {
  const { t } = useI18n();
  const threads = useOrderHeldByMenu(sortedThreads, ({ id }) => id);
  const shownThreadId = useRef<string>(null);
  const rem = remInPx();
  const headerPx = HEADER_REM * rem;
  const { list, scrollerProps, openThread } = useThreadScroller({
    teamId: row.teamId,
    streamId: row.streamId,
    threads,
    pagination,
    openThreadId,
    shownThreadId,
    onOpenThread,
    rowPx: ROW_REM * rem,
    headerPx,
  });
  const sorted = tableSortIndicator(sort);
  const sortBy = (by: ColumnSort) => {
    list.scrollToOffset(0);
    onSort(applyTableSortClick(sort, by));
  };
  const { hasMore, hasFailed } = pagination;
  return (
    <div className="@container flex h-full flex-col overflow-hidden rounded-2xl bg-card">
      <div {...scrollerProps} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <table
          aria-rowcount={hasMore ? -1 : threads.length + 1}
          className="block border-separate border-spacing-0 text-start text-sm"
        >
          <thead className="sticky top-0 z-10 block bg-card">
            <tr className={mergeClassNames(TABLE_ROW_CLASS, "h-10")}>
              {DEFAULT_BOARD_COLUMNS.map(({ id, label, width, sort: by }) =>
                by ? (
                  <SortHead
                    key={id}
                    label={t(label)}
                    direction={sorted?.by === by ? sorted.direction : null}
                    onClick={() => sortBy(by)}
                    className={width}
                  />
                ) : (
                  <th
                    key={id}
                    scope="col"
                    className={`text-start font-medium text-muted-foreground text-xs ${width}`}
                  >
                    {t(label)}
                  </th>
                ),
              )}
              <td className={OPEN_MARK_CLASS} />
            </tr>
          </thead>
          <tbody className="relative block" style={{ height: list.getTotalSize() }}>
            {list.getVirtualItems().map(({ index, key, start }) => {
              const thread = threads[index];
              return (
                thread && (
                  <BoardTableRow
                    key={key}
                    ref={list.measureElement}
                    {...row}
                    thread={thread}
                    status={statuses.find(({ id }) => id === thread.status?.id)}
                    index={index}
                    top={start - headerPx}
                    isActive={thread.id === openThreadId}
                    onOpen={openThread}
                  />
                )
              );
            })}
          </tbody>
        </table>
        {threads.length === 0 && !hasMore && !hasFailed && (
          <EmptyState
            icon={Table2}
            title={t("Нет данных")}
            description={t("Чаты появятся здесь после создания")}
          />
        )}
        {hasFailed && <LoadMoreFailure onRetry={pagination.onLoadMore} />}
      </div>
    </div>
  );
}

const ARIA_SORT = { asc: "ascending", desc: "descending" } as const;

interface SortHeadProps {
  label: string;
  direction: "asc" | "desc" | null;
  onClick(): void;
  className: string;
}

function SortHead({ label, direction, onClick, className }: SortHeadProps) {
  const Icon = direction === "asc" ? ArrowUp : direction === "desc" ? ArrowDown : ChevronsUpDown;
  return (
    <th scope="col" aria-sort={direction ? ARIA_SORT[direction] : "none"} className={className}>
      <button
        type="button"
        onClick={onClick}
        className={mergeClassNames(
          "group/head -ms-2 flex h-7 items-center gap-1 rounded-md px-2 font-medium text-muted-foreground text-xs outline-none hover:bg-accent focus-visible:focus-ring",
          direction && "text-primary",
        )}
      >
        {label}
        <Icon
          aria-hidden
          className={mergeClassNames("size-3.5", !direction && "opacity-0 group-hover/head:opacity-100")}
        />
      </button>
    </th>
  );
}
