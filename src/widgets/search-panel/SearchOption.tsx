import { type ReactNode, useEffect, useRef } from "react";
import { searchOptionId, useTeamSearchStore } from "@/features/search/teamSearchStore";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface SearchOptionProps {
  /** Among all rows of the list. */
  index: number;
  onOpen: () => void;
  /** The page shows this result now. */
  isActive?: boolean;
  isDisabled?: boolean;
  className?: string;
  children: ReactNode;
}

/** A row of the results. The focus stays in the search field, which says which row is highlighted. */
export function SearchOption({
  index,
  onOpen,
  isActive = false,
  isDisabled = false,
  className,
  children,
}: SearchOptionProps) {
  const isHighlighted = useTeamSearchStore((state) => state.highlightedIndex === index);
  const option = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (isHighlighted) option.current?.scrollIntoView({ block: "nearest" });
  }, [isHighlighted]);
  return (
    <button
      ref={option}
      type="button"
      role="option"
      id={searchOptionId(index)}
      tabIndex={-1}
      aria-selected={isHighlighted}
      aria-current={isActive ? "page" : undefined}
      disabled={isDisabled}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onOpen}
      className={mergeClassNames(
        "relative flex w-full shrink-0 items-center gap-2.5 rounded-xl px-2 text-start outline-none transition-colors duration-hover enabled:hover:bg-accent disabled:opacity-60",
        isActive && "is-open-here",
        isHighlighted && "bg-accent-strong enabled:hover:bg-accent-strong",
        className,
      )}
    >
      {children}
    </button>
  );
}
