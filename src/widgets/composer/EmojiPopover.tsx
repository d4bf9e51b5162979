import { type KeyboardEvent as ReactKeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import type { StickerRecord } from "@/entities/messages/sticker";
import { EmojiPicker } from "@/features/emoji/EmojiPicker";
import { openStickerCatalog } from "@/features/stickers/dialogStore";
import { recordRecentSticker } from "@/features/stickers/recentStickers";
import { StickerPicker } from "@/features/stickers/StickerPicker";
import { writesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Popover, PopoverContent } from "@/shared/ui/Popover";
import { Tabs, TabsContent, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import type { ComposerController } from "./useComposerController";

interface EmojiPopoverProps {
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
  button: RefObject<HTMLButtonElement | null>;
  hasStickers: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

export default function EmojiPopover({
  composer,
  field,
  button,
  hasStickers,
  isOpen,
  onOpenChange,
}: EmojiPopoverProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const [tab, setTab] = useState("emoji");
  const pickedButton = useRef<Element>(null);
  const close = () => onOpenChange(false);

  /** Whoever has chosen goes on writing behind the last emoji. */
  const placeCaret = () => {
    const { start, end } = composer.mentionSelection;
    field.current?.setSelectionRange(start, end);
    return field.current;
  };
  const findFinalFocus = () => {
    // The user writes already, or the catalogue was opened from here.
    const active = document.activeElement;
    if (active === field.current || active?.closest('[data-slot="dialog-content"]')) return false;
    // The field would bring up the keyboard.
    if (isMobile) return button.current;
    return placeCaret();
  };
  const sendSticker = (sticker: StickerRecord) => {
    composer.sendSticker?.(sticker);
    recordRecentSticker(sticker);
    close();
  };
  const insertEmoji = (emoji: string) => {
    // Whoever picks with the keys keeps the place among the emoji; on a phone the keyboard would come up.
    const staysHere = isMobile || document.activeElement?.matches("button:focus-visible");
    composer.written.insertEmoji(emoji, staysHere ? null : field.current);
    pickedButton.current = document.activeElement?.closest("button") ?? null;
  };
  /** On the emoji just picked, Enter adds another, while a letter or a space goes on with the message. */
  const writeOn = ({ target, nativeEvent }: ReactKeyboardEvent) => {
    if (target !== pickedButton.current || !(nativeEvent.key === " " || writesText(nativeEvent))) return;
    placeCaret()?.focus();
    close();
  };
  const picker = <EmojiPicker autoFocusSearch={!isMobile} onSelect={insertEmoji} />;

  // Whoever writes on is done with it.
  useEffect(() => {
    const element = isOpen ? field.current : null;
    const press = (event: KeyboardEvent) => {
      onOpenChange(false);
      if (event.key !== "Escape") return;
      // Not the reply or the chat as well.
      event.preventDefault();
      event.stopPropagation();
    };
    element?.addEventListener("keydown", press);
    return () => element?.removeEventListener("keydown", press);
  }, [isOpen, field, onOpenChange]);

  return (
    <Popover
      open={isOpen}
      onOpenChange={(open, { reason, event, cancel }) => {
        // The button closes it itself, and would open it again.
        const isOnButton = event.target instanceof Node && button.current?.contains(event.target);
        const isBackInField = reason === "focus-out" && document.activeElement === field.current;
        if ((reason === "outside-press" && isOnButton) || isBackInField) return cancel();
        if (isMobile && event.target instanceof Element && event.target.closest("[role=log]")) dropNextTap();
        onOpenChange(open);
      }}
    >
      <PopoverContent
        // Over the button it would hide the lines of a tall field.
        anchor={field}
        side="top"
        align="end"
        collisionPadding={8}
        aria-label={hasStickers ? t("Эмодзи и стикеры") : t("Эмодзи")}
        finalFocus={findFinalFocus}
        onKeyDown={writeOn}
        className="max-h-(--available-height) w-auto gap-0 overflow-hidden p-0"
      >
        {hasStickers ? (
          <Tabs value={tab} onValueChange={setTab} className="min-h-0 gap-0">
            <TabsList className="m-2 mb-0 w-auto shrink-0 self-stretch *:flex-1">
              <TabsTrigger value="emoji">{t("Эмодзи")}</TabsTrigger>
              <TabsTrigger value="stickers">{t("Стикеры")}</TabsTrigger>
            </TabsList>
            <TabsContent value="emoji" tabIndex={-1} className="flex flex-col">
              {picker}
            </TabsContent>
            <TabsContent value="stickers" tabIndex={-1} className="flex flex-col">
              <StickerPicker
                onSelect={sendSticker}
                onOpenCatalog={() => {
                  close();
                  openStickerCatalog("catalog");
                }}
                onManagePacks={() => {
                  close();
                  openStickerCatalog("mine");
                }}
              />
            </TabsContent>
          </Tabs>
        ) : (
          picker
        )}
      </PopoverContent>
    </Popover>
  );
}

/** The finger that puts the panel away would also open the picture that it comes down on. */
function dropNextTap(): void {
  const tap = new AbortController();
  const drop = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener("click", drop, { capture: true, once: true, signal: tap.signal });
  setTimeout(() => tap.abort(), 500);
}
