import type { ComponentProps, FocusEvent } from "react";
import { formatBadgeCount } from "@/shared/lib/format/badge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { Skeleton } from "../skeleton/Skeleton";

export interface ChipProps extends Omit<ComponentProps<"button">, "onSelect"> {
  label: string;
  count?: number | null;
  isActive: boolean;
  onSelect?(): void;
  /** Any colour of a stylesheet, like "#30a860". */
  dotColor?: string;
  unreadCount?: number;
  isCountLoading?: boolean;
}

/** The pill of filter rows, folder strips and rows that work like tabs. */
export function Chip({
  label,
  count,
  isActive,
  onSelect,
  dotColor,
  unreadCount = 0,
  isCountLoading = false,
  className,
  ...rest
}: ChipProps) {
  const { t } = useI18n();
  const hasUnread = unreadCount > 0;
  return (
    <button
      type="button"
      aria-pressed={isActive}
      data-unread={hasUnread ? "" : undefined}
      onClick={onSelect}
      onFocus={showWhole}
      {...rest}
      className={mergeClassNames(
        "relative flex h-6 shrink-0 scroll-mx-1 select-none items-center gap-1.5 whitespace-nowrap rounded-full px-2.5 font-medium text-xs outline-none transition-colors duration-hover focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45",
        isActive
          ? "bg-card text-foreground shadow-card dark:bg-accent-strong"
          : "text-muted-foreground hover:bg-accent hover:text-foreground",
        hasUnread && !isActive && "pe-1",
        className,
      )}
    >
      {dotColor && <span className="size-1.5 rounded-full" style={{ backgroundColor: dotColor }} />}
      <span className="max-w-36 truncate">{label}</span>
      {isCountLoading ? (
        <Skeleton className="h-2 w-3.5 rounded-full" />
      ) : (
        typeof count === "number" && (
          <span className={isActive ? "text-muted-foreground" : "text-faint-foreground"}>{count}</span>
        )
      )}
      {hasUnread && !isActive && (
        <span className="flex h-4 min-w-4 items-center justify-center rounded-full bg-unread px-1 font-semibold text-2xs text-unread-foreground">
          <span aria-hidden>{formatBadgeCount(unreadCount)}</span>
          <span className="sr-only">{t("{{count}} непрочитанное", { count: unreadCount })}</span>
        </span>
      )}
    </button>
  );
}

/** The browser leaves a chip as it is that stands half beyond the edge of its row. */
function showWhole({ currentTarget }: FocusEvent<HTMLElement>): void {
  // Under the pointer nothing may move.
  if (!currentTarget.matches(":focus-visible")) return;
  currentTarget.scrollIntoView({ block: "nearest", inline: "nearest" });
}
