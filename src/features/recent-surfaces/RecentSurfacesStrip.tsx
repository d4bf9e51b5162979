/*
 * Shows the recent places in one line, as many as fit, and the rest in a menu. The list comes from
 * the store and is resolved to titles and unread marks; the row then renders a pill for each item,
 * measures them and hides those from `fitCount` on. Measuring runs before the browser paints, and
 * again when the items or the width change.
 */
import { History } from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { focusDetachedWindowIfOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RecentStripSkeleton } from "./RecentStripSkeleton";
import { RecentSurfacePill } from "./RecentSurfacePill";
import { RecentSurfacesOverflowMenu } from "./RecentSurfacesOverflowMenu";
import { useRecentSurfacesStore } from "./store";
import { recentStripFitCount } from "./stripFit";
import { type ResolvedRecentSurface, useResolvedRecentSurfaces } from "./useResolvedRecentSurfaces";

/** One line of the places that were opened last. */
export default function RecentSurfacesStrip({ teamId, endSlot }: { teamId: string; endSlot?: ReactNode }) {
  const { t } = useI18n();
  const { account, list } = useRecentSurfacesStore();
  const items = useResolvedRecentSurfaces(teamId, list);
  // Until the store is bound to an account, an empty list doesn't mean that there are no places,
  // so the skeleton is shown and not the hint.
  if (!account) return <RecentStripSkeleton />;
  return (
    <nav
      aria-label={t("Недавние")}
      data-testid="recent-surfaces-strip"
      className="mt-1 flex h-12 shrink-0 items-center gap-1.5 px-3"
    >
      <span title={t("Недавние")} className="flex shrink-0 px-1.5 text-muted-foreground">
        <History aria-hidden className="size-4" />
      </span>
      {items.length > 0 ? (
        <PillRow items={items} />
      ) : (
        <p className="min-w-0 flex-1 truncate text-muted-foreground text-ui">
          {t("Здесь появятся открытые чаты и приложения")}
        </p>
      )}
      {endSlot && <div className="max-w-1/2 shrink-0">{endSlot}</div>}
    </nav>
  );
}

function PillRow({ items }: { items: readonly ResolvedRecentSurface[] }) {
  const navigate = useNavigate();
  const { remove, clear } = useRecentSurfacesStore.getState();
  const row = useRef<HTMLDivElement>(null);
  // Only a first guess, corrected before the first paint. After the items change, the old count
  // holds for one render that isn't painted either.
  const [fitCount, setFitCount] = useState(items.length);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other places and names are of other widths
  useLayoutEffect(() => {
    const list = row.current;
    if (!list) return;
    const measure = () => {
      // The menu button is a child of the row as well and must not count as a pill.
      const pills = [...list.children].filter((child) => child.hasAttribute("data-recent-pill"));
      // Hidden pills are measured too, or the row could not tell that they fit again when it
      // grows.
      const widths = pills.map((pill) => pill.getBoundingClientRect().width);
      setFitCount(recentStripFitCount(widths, list.clientWidth));
    };
    measure();
    // The width can change without a render, for instance with the window.
    const size = new ResizeObserver(measure);
    size.observe(list);
    return () => size.disconnect();
  }, [items]);

  const open = ({ kind, id, path }: ResolvedRecentSurface) => {
    // A place that is open in a window of its own is brought to the front there; the route changes
    // only when there is no such window.
    if (!focusDetachedWindowIfOpen(kind, id)) void navigate(path);
  };
  // A count of 0 is possible and puts all the places into the menu.
  const hidden = items.slice(fitCount);
  return (
    <div ref={row} className="flex h-9 min-w-0 flex-1 items-center gap-1.5 overflow-hidden">
      {items.map((item, index) => (
        <RecentSurfacePill
          key={item.key}
          item={item}
          isHidden={index >= fitCount}
          onOpen={() => open(item)}
          onRemove={() => remove(item.key)}
        />
      ))}
      {hidden.length > 0 && <RecentSurfacesOverflowMenu items={hidden} onOpen={open} onClear={clear} />}
    </div>
  );
}
