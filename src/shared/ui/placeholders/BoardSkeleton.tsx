import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { TABLE_ROW_CLASS, WIDE_CELL_CLASS, WIDE_TABLE_CELL_CLASS } from "../panes/boardTableStyles";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { type BoardColumnId, boardColumnLabels, DEFAULT_BOARD_COLUMNS } from "./boardColumns";
import { ChipStripSkeleton } from "./ChipStripSkeleton";

const CARD_SHAPES = [
  { lines: ["w-full", "w-2/5"], hasDeadline: true },
  { lines: ["w-3/4"], hasDeadline: false },
  { lines: ["w-full", "w-1/2"], hasDeadline: true },
  { lines: ["w-2/3"], hasDeadline: true },
];

function BoardCardSkeleton({ index = 0 }: { index?: number }) {
  const shape = CARD_SHAPES[index % CARD_SHAPES.length];
  return (
    <div
      aria-hidden="true"
      className="shrink-0 overflow-hidden rounded-xl border border-border/50 bg-card p-3 shadow-xs"
    >
      {shape?.lines.map((width) => (
        <SkeletonLine key={width} className={width} />
      ))}
      <div className="mt-2 flex items-center gap-2">
        <Skeleton className="size-5 rounded-full" />
        <SkeletonLine size="2xs" className="w-6" />
        {shape?.hasDeadline && <SkeletonLine size="2xs" lineClassName="ms-auto" className="w-12" />}
      </div>
    </div>
  );
}

const KANBAN_COLUMNS = [
  { name: "w-24", cards: 3 },
  { name: "w-16", cards: 2 },
  { name: "w-20", cards: 4 },
  { name: "w-14", cards: 1 },
];

export function KanbanSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка чатов")}
      className="flex h-full gap-3 overflow-hidden pt-2 pr-3.5 pb-3"
    >
      {KANBAN_COLUMNS.map(({ name, cards }, column) => (
        <div key={name} className={mergeClassNames(BOARD_PANEL_CLASS, "h-full w-column shrink-0")}>
          <div className="flex shrink-0 items-center gap-2 px-3.5 pt-3 pb-2">
            <Skeleton className="size-2 rounded-full" />
            <SkeletonLine size="base" lineClassName="h-[21px]" className={name} />
            <SkeletonLine size="xs" className="w-4" />
          </div>
          <div className="flex flex-col gap-2 px-2 pb-3">
            {Array.from({ length: cards }, (_, card) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
              <BoardCardSkeleton key={card} index={column + card} />
            ))}
          </div>
        </div>
      ))}
    </SkeletonRegion>
  );
}

const TABLE_ROWS = 9;
const TITLE_WIDTHS = ["w-40", "w-56", "w-32", "w-48", "w-44", "w-36"];
const SECOND_LINE_WIDTHS = ["w-72", "w-56", "w-80", "w-64", "w-48", "w-60"];

export function BoardTableSkeleton() {
  const { t } = useI18n();
  const labels = boardColumnLabels();
  return (
    <SkeletonRegion
      label={t("Загрузка чатов")}
      className="@container h-full overflow-hidden rounded-2xl bg-card"
    >
      <div className={`${TABLE_ROW_CLASS} h-10 font-medium text-muted-foreground text-xs`}>
        {DEFAULT_BOARD_COLUMNS.map((column) => (
          <span key={column} className={CELL_CLASSES[column]}>
            {labels[column]}
          </span>
        ))}
      </div>
      {Array.from({ length: TABLE_ROWS }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <div key={row} className={`${TABLE_ROW_CLASS} h-15 border-border/70 border-t`}>
          <div className="flex min-w-0 flex-col gap-0.5">
            <SkeletonLine className={TITLE_WIDTHS[row % TITLE_WIDTHS.length]} />
            <SkeletonLine size="xs" className={SECOND_LINE_WIDTHS[row % SECOND_LINE_WIDTHS.length]} />
          </div>
          <div className={`flex items-center gap-2 ${WIDE_TABLE_CELL_CLASS}`}>
            <Skeleton className="size-5 rounded-full" />
            <SkeletonLine className="w-24" />
          </div>
          <Skeleton className={`h-5 w-12 rounded-full ${WIDE_TABLE_CELL_CLASS}`} />
          <Skeleton className={`h-6 w-20 rounded-full ${WIDE_CELL_CLASS}`} />
          <SkeletonLine size="xs" className={`w-14 ${WIDE_CELL_CLASS}`} />
        </div>
      ))}
    </SkeletonRegion>
  );
}

const CELL_CLASSES: Partial<Record<BoardColumnId, string>> = {
  responsible: WIDE_TABLE_CELL_CLASS,
  participants: WIDE_TABLE_CELL_CLASS,
  status: WIDE_CELL_CLASS,
  deadline: WIDE_CELL_CLASS,
};

/** A stream on a phone. */
export function ChatListSkeleton() {
  return (
    <div className="flex h-full flex-col">
      <ChipStripSkeleton />
      <BoardCardsSkeleton />
    </div>
  );
}

export function BoardCardsSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка чатов")}
      className="flex min-h-0 flex-1 flex-col gap-2 overflow-hidden p-2"
    >
      {[0, 1, 2, 3, 4, 5].map((index) => (
        <BoardCardSkeleton key={index} index={index} />
      ))}
    </SkeletonRegion>
  );
}
