import type { RefObject } from "react";
import { recordRecentSticker } from "@/features/stickers/recentStickers";
import { StickerSuggestionStrip } from "@/features/stickers/StickerSuggestionStrip";
import { SuggestionPopover } from "./SuggestionPopover";
import type { ComposerController } from "./useComposerController";

interface StickerStripProps {
  emoji: string;
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
}

export default function StickerStrip({ emoji, composer, field }: StickerStripProps) {
  return (
    <SuggestionPopover field={field} caret={0}>
      <StickerSuggestionStrip
        emoji={emoji}
        onSelect={(sticker) => {
          composer.sendSticker?.(sticker);
          recordRecentSticker(sticker);
          composer.written.load({ text: "", mentions: [] });
          field.current?.focus();
        }}
      />
    </SuggestionPopover>
  );
}
