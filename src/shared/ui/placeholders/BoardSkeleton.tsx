import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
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

/** Opaque, as one covers a part of the other. */
const PARTICIPANT_CLASS =
  "size-7 rounded-full bg-[color-mix(in_srgb,var(--card),var(--foreground)_8%)] ring-2 ring-card";

export function BoardTableSkeleton() {
  const { t } = useI18n();
  const labels = boardColumnLabels();
  return (
    <SkeletonRegion label={t("Загрузка чатов")} className="h-full overflow-hidden pt-2 pr-3 pb-3">
      <div className={BOARD_PANEL_CLASS}>
        <table className="w-full min-w-[880px] text-start text-sm">
          <thead>
            <tr className="border-border/40 border-b text-muted-foreground text-xs">
              {DEFAULT_BOARD_COLUMNS.map((column) => (
                <th
                  key={column}
                  className={mergeClassNames(
                    "whitespace-nowrap px-4 py-2.5 text-start font-medium",
                    column === "title" && "w-full",
                  )}
                >
                  {labels[column]}
                </th>
              ))}
              <td className="min-w-10" />
            </tr>
          </thead>
          <tbody>
            {Array.from({ length: TABLE_ROWS }, (_, row) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
              <tr key={row} className="border-border/10 border-b align-top">
                {DEFAULT_BOARD_COLUMNS.map((column) => (
                  <td key={column} className="px-4 py-3">
                    <BoardTableCellSkeleton column={column} row={row} />
                  </td>
                ))}
                <td className="min-w-10" />
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </SkeletonRegion>
  );
}

function BoardTableCellSkeleton({ column, row }: { column: BoardColumnId; row: number }) {
  const isEven = row % 2 === 0;
  switch (column) {
    case "title":
      return (
        <div className="flex flex-col gap-0.5">
          <SkeletonLine className={TITLE_WIDTHS[row % TITLE_WIDTHS.length]} />
          <SkeletonLine size="xs" className={SECOND_LINE_WIDTHS[row % SECOND_LINE_WIDTHS.length]} />
        </div>
      );
    case "responsible":
      return (
        row % 3 !== 1 && (
          <div className="flex items-center gap-2">
            <Skeleton className="size-7 rounded-full" />
            <SkeletonLine className="w-24" />
          </div>
        )
      );
    case "participants":
      return (
        <div className="flex">
          <Skeleton className={PARTICIPANT_CLASS} />
          {isEven && <Skeleton className={mergeClassNames(PARTICIPANT_CLASS, "-ms-2")} />}
        </div>
      );
    case "status":
      return <Skeleton className="h-5 w-16 rounded-full" />;
    case "deadline":
      return isEven && <SkeletonLine size="xs" className="w-14" />;
    case "number":
      return <SkeletonLine className="w-10" />;
    default:
      return <SkeletonLine className="w-20" />;
  }
}

/** A stream on a phone. */
export function ChatListSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка чатов")} className="flex h-full flex-col">
      <ChipStripSkeleton />
      <div className="flex min-h-0 flex-1 flex-col gap-2 overflow-hidden px-3 pt-2">
        {[0, 1, 2, 3, 4, 5].map((index) => (
          <BoardCardSkeleton key={index} index={index} />
        ))}
      </div>
    </SkeletonRegion>
  );
}
