/*
 * Offers stickers that match an emoji as a horizontal listbox and hands the clicked one to its
 * owner. The suggestions come from a query keyed by the emoji, and moveInGrid handles the keys
 * pressed within the list.
 */
import type { StickerRecord } from "@/entities/messages/sticker";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { useStickerSuggestions } from "./queries";
import { StickerView } from "./StickerView";

interface StickerSuggestionStripProps {
  emoji: string;
  onSelect: (sticker: StickerRecord) => void;
}

/** Stickers in place of a single emoji. A click leaves the focus in the text field. */
export function StickerSuggestionStrip({ emoji, onSelect }: StickerSuggestionStripProps) {
  const { t } = useI18n();
  const { data: stickers = [] } = useStickerSuggestions(emoji);
  // The list is also empty while the query loads and after it fails, so the strip takes no room
  // until there is something to offer.
  if (stickers.length === 0) return null;
  // One label serves every option, since the stickers are told apart only by their pictures.
  const label = t("Отправить стикер {{emoji}}", { emoji });
  return (
    <div
      role="listbox"
      aria-label={t("Стикеры по эмодзи {{emoji}}", { emoji })}
      aria-orientation="horizontal"
      className="flex gap-1 overflow-x-auto overscroll-contain p-1.5"
      onKeyDown={moveInGrid}
    >
      {stickers.map((sticker) => (
        <button
          key={sticker.id}
          type="button"
          role="option"
          aria-selected={false}
          aria-label={label}
          className="shrink-0 rounded-lg p-1 outline-none hover:bg-accent focus-visible:focus-ring"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onSelect(sticker)}
        >
          <StickerView sticker={sticker} playback="hover" className="size-16" />
        </button>
      ))}
    </div>
  );
}
