/*
 * Draws one relation as a list row with an icon, a name and up to three actions. The row holds no
 * state and decides by the callbacks it gets: a missing one removes its control, and without
 * onNavigate the name becomes plain text. Hidden relations stay in the list, dimmed, so that they
 * can be shown again.
 */
import { Eye, EyeOff, type LucideIcon, X } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface RelationRowProps {
  /** Before the title, where nothing stands under it. */
  prefix?: string;
  title: string;
  subtitle?: string;
  icon: LucideIcon;
  /**
   * Whether messages from this relation are hidden, not the row itself.
   */
  isHidden: boolean;
  /** What arrives from there are copies. */
  hidesCopies?: boolean;
  /** Missing: it can't be opened. */
  onNavigate?: () => void;
  /**
   * Missing, the icon stays visible at all times, as no button takes its place.
   */
  onToggleVisibility?: () => void;
  onRemove?: () => void;
}

/** A place that a chat is related to. */
export function RelationRow({
  prefix,
  title,
  subtitle,
  icon: Icon,
  isHidden,
  hidesCopies = false,
  onNavigate,
  onToggleVisibility,
  onRemove,
}: RelationRowProps) {
  const { t } = useI18n();
  // Both pairs of texts differ only in what they call the messages; the callback is the same for
  // copies.
  const hideText = hidesCopies ? t("Скрыть копии из этой связи") : t("Скрыть сообщения из связи");
  const showText = hidesCopies ? t("Показать копии из этой связи") : t("Показать сообщения из связи");
  // Also used as the title attribute, since the visible text may be cut off. Prefix "News" with
  // title "June" gives "News / June".
  const name = prefix ? `${prefix} / ${title}` : title;
  // Shared by the button and the plain variant below, so both show the same lines.
  const text = (
    <>
      <span className="truncate font-medium text-ui">{name}</span>
      {subtitle && <span className="truncate text-muted-foreground text-xs">{subtitle}</span>}
    </>
  );
  // The icon and the visibility button overlap in one grid cell. While messages are shown, the
  // icon gives way on hover, on keyboard focus, on narrow screens and on devices without hover.
  // Once they are hidden it is invisible throughout, and the button drops its row-action class.
  // Using "invisible" keeps the icon's space, so the name doesn't shift.
  return (
    <li
      className={mergeClassNames(
        "group/row -mx-2 flex min-h-11 items-center gap-1.5 rounded-lg pe-1 ps-1 hover:bg-accent",
        isHidden && "*:opacity-50",
      )}
    >
      {/* The kind of place gives way to the button: one column for both. */}
      <span className="grid shrink-0 place-items-center text-muted-foreground *:[grid-area:1/1]">
        <Icon
          aria-hidden
          className={mergeClassNames(
            "size-4",
            onToggleVisibility &&
              (isHidden
                ? "invisible"
                : "group-has-focus-visible/row:invisible group-hover/row:invisible max-md:invisible [@media(hover:none)]:invisible"),
          )}
        />
        {onToggleVisibility && (
          <TooltipIconButton
            size="icon-sm"
            tooltip={isHidden ? showText : hideText}
            className={mergeClassNames(
              "text-muted-foreground hover:text-foreground max-md:size-touch",
              !isHidden && "md:row-action",
            )}
            onClick={onToggleVisibility}
          >
            {isHidden ? <EyeOff aria-hidden /> : <Eye aria-hidden />}
          </TooltipIconButton>
        )}
      </span>
      {onNavigate ? (
        <button
          type="button"
          title={name}
          className="flex min-w-0 flex-1 flex-col self-stretch justify-center rounded-md text-start outline-none focus-visible:focus-ring"
          onClick={onNavigate}
        >
          {text}
        </button>
      ) : (
        <span title={name} className="flex min-w-0 flex-1 flex-col text-muted-foreground">
          {text}
        </span>
      )}
      {onRemove && (
        <TooltipIconButton
          size="icon-sm"
          tooltip={t("Удалить связь")}
          className="text-muted-foreground hover:text-destructive max-md:size-touch md:row-action"
          onClick={onRemove}
        >
          <X aria-hidden />
        </TooltipIconButton>
      )}
    </li>
  );
}
