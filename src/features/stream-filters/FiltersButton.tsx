/*
 * Draws the button that opens the chat filters, with a badge for the number of conditions in
 * force. It holds no state and opens nothing itself: the owner passes the filters and the
 * handlers, either directly or through a popover trigger.
 */
import { ListFilter } from "lucide-react";
import type { ComponentProps } from "react";
import type { StreamFilters } from "@/entities/stream-filters/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/**
 * Takes every button prop, since a trigger that renders this button hands its own attributes and
 * handlers to it.
 */
interface FiltersButtonProps extends ComponentProps<"button"> {
  filters: StreamFilters;
}

/** The funnel says how many conditions narrow the chats now. */
export function FiltersButton({ filters: { enabled, conditions }, className, ...rest }: FiltersButtonProps) {
  const { t } = useI18n();
  // Filters that are switched off count as none: three saved conditions with `enabled` false show
  // no badge and no highlight.
  const count = enabled ? conditions.length : 0;
  // The passed props come after the defaults, so an owner can replace the title or label.
  // className is taken out beforehand and merged, or it would wipe out the button's own styles.
  return (
    <button
      type="button"
      title={t("Фильтры чатов")}
      aria-label={t("Фильтры чатов")}
      {...rest}
      className={mergeClassNames(
        "relative flex size-9 shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring data-popup-open:bg-primary-soft data-popup-open:text-primary max-md:size-touch",
        count > 0 && "bg-primary-soft text-primary hover:text-primary max-md:bg-transparent",
        className,
      )}
    >
      <ListFilter aria-hidden className="size-[18px]" />
      {count > 0 && (
        <span className="absolute -top-0.5 -right-0.5 flex h-4 min-w-4 items-center justify-center rounded-full bg-primary px-1 font-semibold text-2xs text-primary-foreground ring-2 ring-background max-md:top-1 max-md:right-1">
          {count}
        </span>
      )}
    </button>
  );
}
