import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { suggestionOptionId, useScrollOptionIntoView } from "./useScrollOptionIntoView";

const LIST_PADDING_PX = 8;
const BONE_WIDTHS = ["w-32", "w-44", "w-24"];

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

/** Options for a text field. The field keeps the focus and names the active one. */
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
  useScrollOptionIntoView(listId, activeIndex);
  return (
    <div
      id={listId}
      role="listbox"
      aria-label={label}
      style={{ maxHeight: maxVisibleRows * rowHeight + LIST_PADDING_PX }}
      className="overflow-y-auto overscroll-contain p-1"
    >
      {items.map((item, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keys go to the text field.
        // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the text field.
        <div
          key={keyOf(item)}
          id={suggestionOptionId(listId, index)}
          role="option"
          aria-selected={index === activeIndex}
          style={{ minHeight: rowHeight }}
          className={mergeClassNames(
            "flex cursor-pointer items-center gap-2.5 rounded-lg px-2 text-sm",
            index === activeIndex && "bg-accent",
          )}
          onMouseMove={() => onHighlight(index)}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onSelect(item, index)}
        >
          {children(item)}
        </div>
      ))}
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
