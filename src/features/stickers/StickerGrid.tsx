/*
 * Lays stickers out in four columns, as buttons when they can be chosen and as plain pictures
 * otherwise. PackStickers loads the stickers of one pack and picks between the grid, a placeholder
 * of the same four columns, an empty message and an error with a retry.
 */
import { Sticker } from "lucide-react";
import { type StickerRecord, stickerPrimaryEmoji } from "@/entities/messages/sticker";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { usePackStickers } from "./queries";
import type { StickerPack } from "./records";
import { StickerView } from "./StickerView";

interface StickerGridProps {
  stickers: readonly StickerRecord[];
  /** Without it the stickers are only shown. */
  onSelect?: (sticker: StickerRecord) => void;
  className?: string;
}

export function StickerGrid({ stickers, onSelect, className }: StickerGridProps) {
  const { t } = useI18n();
  // Key presses bubble from the focused button up to the grid, where one handler serves them all.
  // Without onSelect there are no buttons for it to lead through.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys lead through the buttons in it
    <div className={mergeClassNames("grid grid-cols-4 gap-1", className)} onKeyDown={moveInGrid}>
      {stickers.map((sticker) =>
        onSelect ? (
          <button
            key={sticker.id}
            type="button"
            aria-label={t("Отправить стикер {{emoji}}", { emoji: stickerPrimaryEmoji(sticker) })}
            className="rounded-lg p-1 outline-none hover:bg-accent focus-visible:focus-ring"
            onClick={() => onSelect(sticker)}
          >
            <StickerView sticker={sticker} playback="hover" />
          </button>
        ) : (
          <StickerView key={sticker.id} sticker={sticker} playback="hover" />
        ),
      )}
    </div>
  );
}

interface StickersLoadingProps {
  label: string;
  /**
   * How many placeholder squares to draw; the caller gives it, since the stickers aren't known
   * yet.
   */
  count: number;
  className?: string;
}

export function StickersLoading({ label, count, className }: StickersLoadingProps) {
  // The squares have no identity or state of their own, so their index is enough as a key.
  return (
    <SkeletonRegion label={label} className={mergeClassNames("grid grid-cols-4 gap-2 p-1", className)}>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
        <Skeleton key={index} className="aspect-square h-auto w-full rounded-lg" />
      ))}
    </SkeletonRegion>
  );
}

/**
 * Takes over the grid's optional onSelect and class name, but not the stickers, which are loaded
 * from the pack.
 */
interface PackStickersProps extends Omit<StickerGridProps, "stickers"> {
  pack: StickerPack;
  loadingCount: number;
}

/** All stickers of one pack. */
export function PackStickers({ pack, loadingCount, className, onSelect }: PackStickersProps) {
  const { t } = useI18n();
  const { data: stickers, isError, refetch } = usePackStickers(pack);
  // An empty array is a finished answer, while undefined means that nothing has come yet, so the
  // two must not be tested as one.
  if (stickers?.length === 0) return <EmptyState icon={Sticker} title={t("В этом паке пока нет стикеров")} />;
  // Comes before the error check, so stickers already loaded stay when a later refresh fails.
  if (stickers) return <StickerGrid stickers={stickers} onSelect={onSelect} className={className} />;
  if (isError) {
    return <LoadErrorState title={t("Не удалось загрузить стикеры")} onRetry={() => void refetch()} />;
  }
  // Neither data nor an error is there at this point. The same class name goes to the placeholder
  // and the grid, so the layout given by the caller holds for both.
  return <StickersLoading label={t("Загружаем стикеры")} count={loadingCount} className={className} />;
}
