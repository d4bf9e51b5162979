import { Smile } from "lucide-react";
import { type RefObject, useRef, useState } from "react";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { ComposerButton } from "./ComposerButton";
import type { ComposerController } from "./useComposerController";

const EmojiPopover = lazyAfterStart(() => import("./EmojiPopover"));

interface EmojiStickerPopoverProps {
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** In the corner of the text field. */
export function EmojiStickerPopover({ composer, field }: EmojiStickerPopoverProps) {
  const { t } = useI18n();
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const hasBeenOpen = useHasBeen(isOpen);
  const { sendSticker, editingMessageId } = composer;
  const hasStickers = sendSticker !== undefined && !editingMessageId && offers("stickers");
  return (
    <>
      <ComposerButton
        ref={button}
        tooltip={hasStickers ? t("Эмодзи и стикеры") : t("Эмодзи")}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        className="absolute end-1 bottom-1 mb-0 size-8"
        onClick={() => setIsOpen(!isOpen)}
      >
        <Smile />
      </ComposerButton>
      {hasBeenOpen && (
        <EmojiPopover
          composer={composer}
          field={field}
          button={button}
          hasStickers={hasStickers}
          isOpen={isOpen}
          onOpenChange={setIsOpen}
        />
      )}
    </>
  );
}
