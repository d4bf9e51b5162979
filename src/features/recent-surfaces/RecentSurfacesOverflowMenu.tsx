/*
 * Shows how many recent places didn't fit into the strip and lists them in a menu. The row passes
 * in the items past the last pill that fits, and opening one goes through the same function as a
 * click on a pill. The last entry clears the recent places.
 */
import { ChevronDown, Eraser } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { RecentSurfaceIcon } from "./RecentSurfaceIcon";
import { RECENT_KIND_LABELS } from "./surfaces";
import type { ResolvedRecentSurface } from "./useResolvedRecentSurfaces";

interface RecentSurfacesOverflowMenuProps {
  /**
   * Their number is the label of the button, so the caller leaves the menu out when there are
   * none.
   */
  items: readonly ResolvedRecentSurface[];
  /**
   * Gets the whole item, because opening needs its kind, id and path.
   */
  onOpen: (item: ResolvedRecentSurface) => void;
  /**
   * Gets no items: it is about the list of recent places, not just the part in this menu.
   */
  onClear: () => void;
}

/** The places that the strip has no room for. */
export function RecentSurfacesOverflowMenu({ items, onOpen, onClear }: RecentSurfacesOverflowMenuProps) {
  const { t } = useI18n();
  // The trigger has `order-1`: shown pills have no order and stay before it, hidden ones have
  // `order-2` and go behind it, where the row cuts them off.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={t("Ещё в недавних: {{number}}", { number: items.length })}
        className="order-1 flex h-8 shrink-0 items-center gap-0.5 rounded-full border bg-card px-2.5 text-muted-foreground text-ui tabular-nums outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring data-popup-open:bg-accent"
      >
        +{items.length}
        <ChevronDown aria-hidden className="size-3.5" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-72">
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t("Ещё в недавних")}</DropdownMenuLabel>
          {items.map((item) => {
            const kindLabel = t(RECENT_KIND_LABELS[item.kind]);
            // A place without a title, or with an empty one, goes by its kind, which then stands
            // in both lines.
            const title = item.displayTitle || kindLabel;
            // The dot carries its own label here, since no other text in the entry says that there
            // is something new.
            return (
              <DropdownMenuItem key={item.key} onClick={() => onOpen(item)}>
                <RecentSurfaceIcon item={item} title={title} />
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="truncate">{title}</span>
                  <span className="text-muted-foreground text-xs">{kindLabel}</span>
                </span>
                {item.unread && (
                  <span
                    role="img"
                    aria-label={t("есть новые")}
                    className="size-1.5 shrink-0 rounded-full bg-primary"
                  />
                )}
              </DropdownMenuItem>
            );
          })}
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={onClear}>
          <Eraser aria-hidden />
          {t("Очистить недавние")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
