import type { ReactNode } from "react";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import type { ColumnSort } from "./tableSort";

export type BoardColumnId = "title" | "responsible" | "participants" | "status" | "deadline";

interface BoardColumn {
  id: BoardColumnId;
  label: string;
  /** With the width of the table from which on there is room for it; in rem, as large text needs more. */
  width: string;
  /** What a click on its head sorts by. */
  sort?: ColumnSort;
  /** In place of its cells while the chats load. */
  placeholder(row: number): ReactNode;
}

export const TABLE_ROW_CLASS = "flex items-center gap-x-3 ps-4 pe-3.5 @min-[55rem]:gap-x-4 @min-[55rem]:pe-3";

/** After the columns, of the mark that a row can be opened. */
export const OPEN_MARK_CLASS = "w-5 shrink-0 @max-[55rem]:hidden";

const TITLE_WIDTHS = ["w-40", "w-56", "w-32", "w-48", "w-44", "w-36"];
const SECOND_LINE_WIDTHS = ["w-72", "w-56", "w-80", "w-64", "w-48", "w-60"];

/**
 * The columns of a stream's table. Their cells are in `BOARD_CELLS`: the placeholder of the page has these columns too,
 * and can't wait for all that the cells need.
 */
export const DEFAULT_BOARD_COLUMNS: readonly BoardColumn[] = [
  {
    id: "title",
    label: "Название",
    width: "min-w-0 flex-1",
    sort: "title",
    placeholder: (row) => (
      <div className="flex flex-col gap-0.5">
        <SkeletonLine className={TITLE_WIDTHS[row % TITLE_WIDTHS.length]} />
        <SkeletonLine size="xs" className={SECOND_LINE_WIDTHS[row % SECOND_LINE_WIDTHS.length]} />
      </div>
    ),
  },
  {
    id: "responsible",
    label: "Ответственный",
    width: "w-44 shrink-0 @max-[55rem]:hidden",
    sort: "responsible",
    placeholder: () => (
      <div className="flex items-center gap-2">
        <Skeleton className="size-5 rounded-full" />
        <SkeletonLine className="w-24" />
      </div>
    ),
  },
  {
    id: "participants",
    label: "Участники",
    width: "w-26 shrink-0 @max-[55rem]:hidden",
    placeholder: () => <Skeleton className="h-5 w-12 rounded-full" />,
  },
  {
    id: "status",
    label: "Статус",
    width: "w-28 shrink-0 @min-[55rem]:w-31 @max-[27.5rem]:hidden",
    sort: "kanban_status_position",
    placeholder: () => <Skeleton className="h-6 w-20 rounded-full" />,
  },
  {
    id: "deadline",
    label: "Дедлайн",
    width: "w-29.5 shrink-0 @min-[55rem]:w-32 @max-[27.5rem]:hidden",
    sort: "deadline",
    placeholder: () => <SkeletonLine size="xs" className="w-14" />,
  },
];
