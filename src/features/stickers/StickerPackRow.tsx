/*
 * Draws a pack as a row for lists, along with the placeholder rows shown while such a list loads.
 * A click on the row opens the pack dialog through the shared store, while the button at its end
 * installs or removes the pack through the mutations. The row keeps no state: cover, caption and
 * action are worked out from the pack on each render.
 */
import type { CSSProperties, ReactNode, Ref } from "react";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { openStickerPackById } from "./dialogStore";
import { useStickerPackMutations } from "./mutations";
import { packAction, packReviewLabel, type StickerPack } from "./records";
import { StickerView } from "./StickerView";

interface StickerPackRowProps {
  pack: StickerPack;
  /** Stands before the row, to drag it by. */
  handle?: ReactNode;
  /**
   * Goes to the outermost element, as do the style and class, so a list that drags its rows can
   * measure and move the handle, the row and its button as one.
   */
  ref?: Ref<HTMLDivElement>;
  style?: CSSProperties;
  className?: string;
}

export function StickerPackRow({ pack, handle, ref, style, className }: StickerPackRowProps) {
  const { t } = useI18n();
  const { install, uninstall } = useStickerPackMutations();
  const { id, title, cover, stickersCount } = pack;
  // The action's button stands beside the large button and not inside it: nested buttons are
  // invalid HTML, and a click on the inner one would open the pack as well.
  const action = packAction(pack);
  return (
    <div ref={ref} style={style} className={mergeClassNames("flex items-center gap-1 py-0.5", className)}>
      {handle}
      <button
        type="button"
        className="flex min-w-0 flex-1 items-center gap-3 rounded-lg p-1.5 text-left outline-none hover:bg-accent focus-visible:focus-ring-inside"
        onClick={() => openStickerPackById(id)}
      >
        {cover ? (
          <StickerView sticker={cover} playback="static" alt="" className="size-11 shrink-0" />
        ) : (
          <span className="size-11 shrink-0 rounded-lg bg-muted" />
        )}
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium text-sm">{title}</span>
          <span className="block truncate text-muted-foreground text-xs">
            {[t("{{count}} стикер", { count: stickersCount }), packState(pack)].filter(Boolean).join(" · ")}
          </span>
          {pack.review?.reason && (
            <span className="block text-destructive text-xs">{pack.review.reason}</span>
          )}
        </span>
      </button>
      {action === "install" && (
        <Button size="sm" disabled={install.isPending} onClick={() => install.mutate(pack)}>
          {t("Добавить")}
        </Button>
      )}
      {action === "uninstall" && (
        <Button
          variant="outline"
          size="sm"
          disabled={uninstall.isPending}
          onClick={() => uninstall.mutate(pack)}
        >
          {t("Убрать")}
        </Button>
      )}
    </div>
  );
}

/**
 * A review outranks the block: with one present the author reads its label and anyone else gets
 * null, which the caption filters out along with its separator. The blocked text is for packs
 * without a review. A plain function can't call the hook, hence translate.
 */
function packState({ review, isAuthor, isBlocked }: StickerPack): string | null {
  if (review) return isAuthor ? packReviewLabel(review) : null;
  return isBlocked ? translate("Заблокирован") : null;
}

/**
 * Title widths of the six placeholder rows, uneven so that they resemble real titles. "w-28"
 * occurs twice, so the widths can't serve as keys and the index does.
 */
const ROWS = ["w-28", "w-36", "w-24", "w-32", "w-40", "w-28"];

export function StickerPackRowsLoading({ label }: { label: string }) {
  return (
    <SkeletonRegion label={label}>
      {ROWS.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change places
        <div key={index} className="flex items-center gap-3 p-2">
          <Skeleton className="size-11 rounded-lg" />
          <div>
            <SkeletonLine className={width} />
            <SkeletonLine size="xs" className="w-20" />
          </div>
        </div>
      ))}
    </SkeletonRegion>
  );
}
