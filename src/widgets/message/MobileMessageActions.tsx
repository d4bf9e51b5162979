import { Dialog } from "@base-ui/react/dialog";
import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { remInPx } from "@/shared/lib/platform/remInPx";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { DEAF_WHILE_CLOSING } from "@/shared/ui/deafWhileClosing";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { MessageAction } from "./messageActions";
import type { People } from "./people";
import { QuickReactionBar } from "./QuickReactionBar";
import { layOutSheet, sheetMenuWidth } from "./sheetLayout";
import { useBubblePlace } from "./useBubblePlace";

interface MobileMessageActionsProps {
  message: ThreadMessage;
  people: People;
  isOwn: boolean;
  isOpen: boolean;
  bubble: HTMLElement;
  actions: MessageAction[];
  onSelectReaction?: (emoji: string) => void;
  /** Opens who has seen the message. */
  seenBy?: { summary: ReactNode; onOpen: () => void };
  onClose: () => void;
}

const ROW_HEIGHT = 44;
const MENU_FRAME = 14;
const DIVIDER_HEIGHT = 9;
const COLLAPSED_BAR = { barHeight: 50, barWidth: 302 };
const EXPANDED_BAR = { barHeight: 264, barWidth: 296 };

/** What can be done with a message on a phone: everything else on the screen goes dark. */
export function MobileMessageActions({ isOpen, ...sheet }: MobileMessageActionsProps) {
  const { onClose } = sheet;
  useCloseOnBack(isOpen, onClose);
  return (
    <Dialog.Root open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <Dialog.Portal>
        <SheetContent {...sheet} />
      </Dialog.Portal>
    </Dialog.Root>
  );
}

function SheetContent({
  message,
  people,
  isOwn,
  bubble,
  actions,
  onSelectReaction,
  seenBy,
  onClose,
}: Omit<MobileMessageActionsProps, "isOpen">) {
  const { t } = useI18n();
  /** The finger that opened the sheet still lies on it, and lifting it must not press anything. */
  const isPressed = useRef(false);
  const [isExpanded, setIsExpanded] = useState(false);
  /** Else the kit gives the focus to the field that had it last, and a phone shows its keyboard. */
  const [returnsFocus] = useState(() => document.activeElement !== document.body);
  const entryCount = actions.length + (seenBy ? 1 : 0);
  const { spotlight, anchor, screen } = useBubblePlace(bubble);
  const menuWidth = sheetMenuWidth(remInPx(), screen.width);
  const layout = layOutSheet(
    anchor,
    {
      isOwn,
      menuWidth,
      menuHeight:
        entryCount && entryCount * ROW_HEIGHT + MENU_FRAME + (seenBy && actions.length ? DIVIDER_HEIGHT : 0),
      ...(onSelectReaction ? (isExpanded ? EXPANDED_BAR : COLLAPSED_BAR) : { barHeight: 0, barWidth: 0 }),
    },
    screen,
  );
  const choose = (act: () => void) => () => {
    act();
    onClose();
  };
  const partClass =
    "absolute transition duration-panel ease-sheet group-data-starting-style/sheet:translate-y-2 group-data-starting-style/sheet:scale-95 group-data-ending-style/sheet:translate-y-2 group-data-ending-style/sheet:scale-95";
  const rowClass =
    "flex min-h-touch w-full items-center gap-3 rounded-md px-2.5 text-left text-message outline-none active:bg-accent focus-visible:focus-ring [&>svg]:size-[18px] [&>svg]:text-muted-foreground";

  return (
    <Dialog.Popup
      aria-label={t("Действия с сообщением")}
      finalFocus={returnsFocus}
      onPointerDownCapture={() => {
        isPressed.current = true;
      }}
      onClickCapture={(event) => {
        DEAF_WHILE_CLOSING.onClickCapture(event);
        if (event.detail > 0 && !isPressed.current) event.stopPropagation();
      }}
      className="group/sheet fixed inset-0 z-dialog outline-none transition-opacity duration-hover ease-out data-ending-style:opacity-0 data-starting-style:opacity-0"
    >
      <button
        type="button"
        aria-label={t("Закрыть меню")}
        className="absolute inset-0 cursor-default outline-none"
        onClick={onClose}
      />
      <div
        aria-hidden
        className="pointer-events-none absolute rounded-bubble shadow-[0_0_0_100vmax_rgb(0_0_0/0.55)]"
        style={spotlight}
      />
      {onSelectReaction && (
        <div className={partClass} style={layout.bar}>
          <QuickReactionBar
            reactions={message.reactions}
            people={people}
            onSelect={(emoji) => choose(() => onSelectReaction(emoji))()}
            onExpand={() => setIsExpanded(true)}
          />
        </div>
      )}
      {entryCount > 0 && (
        <div
          role="menu"
          aria-label={t("Действия с сообщением")}
          className={mergeClassNames(
            partClass,
            "overflow-y-auto overscroll-contain rounded-xl border border-border bg-popover p-[6px] text-popover-foreground shadow-popover",
          )}
          style={{ ...layout.menu, width: menuWidth }}
          onKeyDown={moveThroughMenu}
        >
          {actions.map(({ id, label, Icon, onClick, isDestructive }) => (
            <button
              key={id}
              type="button"
              role="menuitem"
              className={mergeClassNames(
                rowClass,
                isDestructive && "text-destructive [&>svg]:text-destructive",
              )}
              onClick={choose(onClick)}
            >
              <Icon aria-hidden />
              <span className="min-w-0 truncate">{label}</span>
            </button>
          ))}
          {seenBy && (
            <>
              {actions.length > 0 && <hr className="my-1 border-border" />}
              <button
                type="button"
                role="menuitem"
                title={t("Показать, кто прочитал и кто реагировал")}
                className={rowClass}
                onClick={choose(seenBy.onOpen)}
              >
                {seenBy.summary}
              </button>
            </>
          )}
        </div>
      )}
    </Dialog.Popup>
  );
}

function moveThroughMenu({ key, currentTarget }: KeyboardEvent<HTMLElement>) {
  const items = [...currentTarget.querySelectorAll<HTMLElement>("[role=menuitem]")];
  const step = key === "ArrowDown" ? 1 : key === "ArrowUp" ? -1 : 0;
  const at = items.findIndex((item) => item.matches(":focus"));
  if (step) items.at((at + step) % items.length)?.focus();
}
