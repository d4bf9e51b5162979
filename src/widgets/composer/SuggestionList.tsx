import { defaultRangeExtractor, useVirtualizer } from "@tanstack/react-virtual";
import { CircleAlert } from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

const PADDING_PX = 4;
/** Beside those in view, so that a quick scroll finds them drawn. */
const OVERSCAN_ROWS = 40;
const BONE_WIDTHS = ["w-32", "w-44", "w-24"];

export const suggestionOptionId = (listId: string, index: number) => `${listId}-option-${index}`;

interface SuggestionListProps<Item> {
  listId: string;
  label: string;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  activeIndex: number;
  rowHeight: number;
  maxVisibleRows: number;
  onHighlight: (index: number) => void;
  onSelect: (item: Item, index: number) => void;
  children: (item: Item) => ReactNode;
}

/** Options for a text field. The field keeps the focus and names the active one. Of thousands some 50 are drawn. */
export function SuggestionList<Item>({
  listId,
  label,
  items,
  keyOf,
  activeIndex,
  rowHeight,
  maxVisibleRows,
  onHighlight,
  onSelect,
  children,
}: SuggestionListProps<Item>) {
  const maxHeight = maxVisibleRows * rowHeight + 2 * PADDING_PX;
  const scroller = useRef<HTMLDivElement>(null);
  const list = useVirtualizer({
    count: items.length,
    getScrollElement: () => scroller.current,
    initialRect: { width: 0, height: maxHeight },
    estimateSize: () => rowHeight,
    paddingStart: PADDING_PX,
    paddingEnd: PADDING_PX,
    scrollPaddingStart: PADDING_PX,
    scrollPaddingEnd: PADDING_PX,
    overscan: OVERSCAN_ROWS,
    // The field names the active option, wherever the list is scrolled to.
    rangeExtractor(range) {
      const inView = defaultRangeExtractor(range);
      return inView.includes(activeIndex) || !items[activeIndex] ? inView : [...inView, activeIndex];
    },
  });
  useLayoutEffect(() => list.scrollToIndex(activeIndex), [list, activeIndex]);

  return (
    <div
      ref={scroller}
      id={listId}
      role="listbox"
      aria-label={label}
      style={{ maxHeight }}
      className="overflow-y-auto overscroll-contain"
    >
      <div role="presentation" className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, start }) => {
          const item = items[index];
          return (
            item && (
              // biome-ignore lint/a11y/useKeyWithClickEvents: the keys go to the text field.
              // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the text field.
              <div
                key={keyOf(item)}
                ref={list.measureElement}
                data-index={index}
                id={suggestionOptionId(listId, index)}
                role="option"
                aria-selected={index === activeIndex}
                aria-setsize={items.length}
                aria-posinset={index + 1}
                style={{ minHeight: rowHeight, top: start }}
                className={mergeClassNames(
                  "absolute inset-x-1 flex cursor-pointer items-center gap-2.5 rounded-lg px-2 text-sm",
                  index === activeIndex && "bg-accent",
                )}
                onMouseMove={() => onHighlight(index)}
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => onSelect(item, index)}
              >
                {children(item)}
              </div>
            )
          );
        })}
      </div>
    </div>
  );
}

export function SuggestionsLoading({ label, boneClassName }: { label: string; boneClassName: string }) {
  return (
    <SkeletonRegion label={label} className="p-1">
      {BONE_WIDTHS.map((width) => (
        <div key={width} className="flex h-9 items-center gap-2.5 px-2">
          <Skeleton className={mergeClassNames("size-7", boneClassName)} />
          <SkeletonLine className={width} />
        </div>
      ))}
    </SkeletonRegion>
  );
}

/** In place of a list that has nothing to show. */
export function SuggestionsNote({ text, isError = false }: { text: string; isError?: boolean }) {
  return (
    <p role="status" className="flex min-h-10 items-center gap-2 px-3 py-2 text-muted-foreground text-sm">
      {isError && <CircleAlert aria-hidden className="size-4 text-destructive" />}
      {text}
    </p>
  );
}
