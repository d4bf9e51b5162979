import { Ellipsis, Reply } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface MessageHoverActionsProps {
  onReply?: () => void;
  onOpenMenu?: (button: HTMLElement) => void;
  isMenuOpen: boolean;
  /** Phones have the long press; there only the keyboard and screen readers come here. */
  showsOnHover: boolean;
  /** The message may be one line, which it must not cover. */
  isLow: boolean;
}

const BUTTON_CLASS =
  "flex size-8 items-center justify-center rounded-full text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring";

/** Over the corner of the bubble that the pointer or the keyboard has come to. */
export function MessageHoverActions({
  onReply,
  onOpenMenu,
  isMenuOpen,
  showsOnHover,
  isLow,
}: MessageHoverActionsProps) {
  const { t } = useI18n();
  return (
    <div
      className={mergeClassNames(
        "absolute right-2 z-sticky flex rounded-full border border-border bg-popover p-0.5 opacity-0 shadow-popover transition-opacity delay-75 duration-hover",
        "pointer-events-none focus-within:pointer-events-auto focus-within:opacity-100",
        showsOnHover && "group-hover/message:pointer-events-auto group-hover/message:opacity-100",
        isLow ? "-top-6" : "-top-4",
        isMenuOpen && "opacity-100",
      )}
    >
      {onReply && (
        <button
          type="button"
          // Also in the menu: the keyboard stops once at each message.
          tabIndex={-1}
          aria-label={t("Ответить")}
          className={BUTTON_CLASS}
          onMouseDown={(event) => event.preventDefault()}
          onClick={onReply}
        >
          <Reply aria-hidden className="size-[18px]" />
        </button>
      )}
      {onOpenMenu && (
        <button
          type="button"
          aria-label={t("Ещё действия")}
          aria-haspopup="menu"
          aria-expanded={isMenuOpen}
          className={BUTTON_CLASS}
          onClick={({ currentTarget }) => onOpenMenu(currentTarget)}
        >
          <Ellipsis aria-hidden className="size-[18px]" />
        </button>
      )}
    </div>
  );
}
