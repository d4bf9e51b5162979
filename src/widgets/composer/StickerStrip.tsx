import type { RefObject } from "react";
import type { ComposerValue } from "@/features/conversation/composerValue";
import { recordRecentSticker } from "@/features/stickers/recentStickers";
import { StickerSuggestionStrip } from "@/features/stickers/StickerSuggestionStrip";
import { SuggestionPopover } from "./SuggestionPopover";

interface StickerStripProps {
  emoji: string;
  composer: ComposerValue;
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
          composer.setComposerText("");
          field.current?.focus();
        }}
      />
    </SuggestionPopover>
  );
}
