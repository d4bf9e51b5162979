/*
 * Draws grey cards in place of a board of chats, either in columns side by side or as a single
 * list. Both layouts build on `BoardCardSkeleton`, which picks its shape by index, so neighbouring
 * cards differ while each render looks the same. The labelled region is set by the layouts, and
 * the cards themselves are hidden from assistive technology.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { ChipStripSkeleton } from "./ChipStripSkeleton";

/**
 * Line widths serve as React keys within a card, so they must not repeat inside one `lines` array.
 */
const CARD_SHAPES = [
  { lines: ["w-full", "w-2/5"], hasDeadline: true },
  { lines: ["w-3/4"], hasDeadline: false },
  { lines: ["w-full", "w-1/2"], hasDeadline: true },
  { lines: ["w-2/3"], hasDeadline: true },
];

function BoardCardSkeleton({ index = 0 }: { index?: number }) {
  // The index wraps round the four shapes: 5 gives shape 1, the card with one line and no
  // deadline.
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

/**
 * `name` is both the width of the column's title and its React key, so it has to be unique here.
 */
const KANBAN_COLUMNS = [
  { name: "w-24", cards: 3 },
  { name: "w-16", cards: 2 },
  { name: "w-20", cards: 4 },
  { name: "w-14", cards: 1 },
];

/**
 * Adding the column's number to the card's shifts the shapes, so columns don't start alike: the
 * first shows shapes 0, 1, 2 and the third 2, 3, 0, 1.
 */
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

/** A stream on a phone. */
export function ChatListSkeleton() {
  // The strip of chips is hidden from assistive technology, so the label comes from the cards'
  // region alone.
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
