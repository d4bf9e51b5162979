import { Ellipsis, Reply } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { messageStopProps } from "./keepFocus";

interface MessageHoverActionsProps {
  messageId: string;
  /** Before that only the keyboard's stop is there: rows scroll by in great numbers. */
  isNear: boolean;
  onReply?: () => void;
  onOpenMenu: (button: HTMLElement, isByKeyboard: boolean) => void;
  isMenuOpen: boolean;
  /** Phones have the long press; there only the keyboard and screen readers come here. */
  showsOnHover: boolean;
  /** Beside the bubble: over its corner they would lie on the time of the row above, or on its "try again". */
  isOwn: boolean;
  /** The message may be one line, which they must not cover. */
  isLow: boolean;
}

const BUTTON_CLASS =
  "flex size-8 items-center justify-center rounded-full text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring";

/** At the bubble that the pointer or the keyboard has come to. */
export function MessageHoverActions({
  messageId,
  isNear,
  onReply,
  onOpenMenu,
  isMenuOpen,
  showsOnHover,
  isOwn,
  isLow,
}: MessageHoverActionsProps) {
  const { t } = useI18n();
  return (
    <div className="@container pointer-events-none absolute inset-x-0 -top-6 bottom-0 z-sticky max-h-20 select-none in-data-selecting:hidden">
      <div
        className={mergeClassNames(
          "w-fit opacity-0 transition-opacity duration-hover",
          // At the upper edge of the list, whose padding counts too, they come down over the bubble.
          isNear && "sticky -top-2",
          "focus-within:pointer-events-auto focus-within:opacity-100",
          showsOnHover &&
            "group-data-pointed/message:pointer-events-auto group-data-pointed/message:opacity-100",
          // The pointer must not lose the message on its way.
          isOwn ? "mt-6 -translate-x-full pr-1.5" : isLow ? "mr-2 ml-auto" : "mt-2 mr-2 ml-auto",
          // Of a narrow bubble they would cover the author's name.
          !isOwn && "@max-[220px]:mt-6 @max-[220px]:mr-0 @max-[220px]:translate-x-full @max-[220px]:pl-1.5",
          isMenuOpen && "opacity-100",
        )}
      >
        <div className="flex rounded-full border border-border bg-popover p-0.5 shadow-popover">
          {isNear && onReply && (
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
          <button
            type="button"
            aria-label={t("Ещё действия")}
            {...messageStopProps(messageId)}
            aria-haspopup="menu"
            aria-expanded={isMenuOpen}
            className={BUTTON_CLASS}
            onClick={({ currentTarget, detail }) => onOpenMenu(currentTarget, detail === 0)}
          >
            {isNear && <Ellipsis aria-hidden className="size-[18px]" />}
          </button>
        </div>
      </div>
    </div>
  );
}
