import type { StickerRecord } from "@/entities/messages/sticker";
import { openStickerPackById } from "@/features/stickers/dialogStore";
import { StickerView } from "@/features/stickers/StickerView";
import { useI18n } from "@/shared/lib/i18n/useI18n";

export default function StickerMessage({ sticker }: { sticker: StickerRecord }) {
  const { t } = useI18n();
  return (
    <button
      type="button"
      aria-label={t("Открыть пак стикера")}
      className="block rounded-lg outline-none focus-visible:focus-ring"
      onClick={() => openStickerPackById(sticker.packId)}
    >
      <StickerView sticker={sticker} className="size-40" />
    </button>
  );
}
