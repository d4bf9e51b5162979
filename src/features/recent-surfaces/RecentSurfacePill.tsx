/*
 * Draws one recent place as a pill with a button to open it and another to remove it. It holds no
 * state: the row decides whether it is hidden and what both actions do. A hidden pill is still
 * rendered, because the row needs its width to find out how many fit.
 */
import { X } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { RecentSurfaceIcon } from "./RecentSurfaceIcon";
import { RECENT_KIND_LABELS } from "./surfaces";
import type { ResolvedRecentSurface } from "./useResolvedRecentSurfaces";

interface RecentSurfacePillProps {
  item: ResolvedRecentSurface;
  /** Only there to be measured. */
  isHidden: boolean;
  onOpen: () => void;
  /**
   * Called by the cross and by a middle click on the pill.
   */
  onRemove: () => void;
}

export function RecentSurfacePill({ item, isHidden, onOpen, onRemove }: RecentSurfacePillProps) {
  const { t } = useI18n();
  const kindLabel = t(RECENT_KIND_LABELS[item.kind]);
  // An empty title falls back to the kind too, so the button and the label of the cross have a
  // name.
  const title = item.displayTitle || kindLabel;
  // `invisible` keeps the width that `display: none` would lose, `inert` keeps focus and clicks
  // out, and `order-2` moves the pill behind the menu button with its `order-1`. The default of
  // the middle button is prevented on mouse down, where browsers start to scroll. The unread dot
  // is hidden from screen readers, which get the text inside the button, and it gives way to the
  // cross on hover or focus.
  return (
    <div
      data-recent-pill
      data-recent-surface={item.key}
      inert={isHidden}
      title={`${kindLabel} · ${title}`}
      className={mergeClassNames(
        "group/row relative flex h-8 max-w-52 shrink-0 items-center rounded-full border bg-card transition-colors duration-hover hover:bg-accent",
        isHidden && "invisible order-2",
      )}
    >
      <button
        type="button"
        onClick={onOpen}
        onMouseDown={(event) => event.button === 1 && event.preventDefault()}
        onAuxClick={(event) => event.button === 1 && onRemove()}
        className="flex h-full min-w-0 items-center gap-1.5 rounded-full ps-1.5 pe-7 text-ui outline-none focus-visible:focus-ring"
      >
        <RecentSurfaceIcon item={item} title={title} />
        <span className="truncate">{title}</span>
        {item.unread && <span className="sr-only">{t("есть новые")}</span>}
      </button>
      {item.unread && (
        <span
          aria-hidden
          className="pointer-events-none absolute end-2.5 size-1.5 rounded-full bg-primary group-has-focus-visible/row:hidden group-hover/row:hidden [@media(hover:none)]:start-5 [@media(hover:none)]:top-1"
        />
      )}
      <button
        type="button"
        aria-label={t("Убрать «{{title}}» из недавних", { title })}
        onClick={onRemove}
        className="absolute end-1 flex size-6 items-center justify-center rounded-full row-action text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring"
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </div>
  );
}
