/*
 * Draws one app of the rail as a button inside its context menu. It joins three sources: the store
 * of open apps, the store of detached windows and the operation running on the app. From them come
 * the mark at the left edge, the label and whether the button can be pressed. A click opens the
 * app; merely pointing at it already marks it as seen.
 */
import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppTileMenu } from "./AppTileMenu";
import { MarkedAppIcon } from "./MarkedAppIcon";
import { OpenMark } from "./OpenMark";
import { DROP_TARGET_CLASS } from "./RailSlot";

interface RailAppTileProps {
  tile: InstalledAppTile;
  /**
   * Changes only what a screen reader is told; the place among the pinned ones is settled by the
   * caller.
   */
  isPinned: boolean;
  layoutEntries: readonly AppMenuEntry[];
}

export function RailAppTile({ tile, isPinned, layoutEntries }: RailAppTileProps) {
  const { t } = useI18n();
  const { id, name, url } = tile;
  const { open } = useInstalledAppActions();
  // A busy app can't be opened until its operation is over.
  const isBusy = useAppOp(id) !== null;
  const isShown = useOpenAppStore(({ target }) => target?.appId === id);
  // Live but not shown means the app still runs behind another page; the edge mark is then a dot
  // instead of a bar.
  const isLive = useOpenAppStore(({ live }) => live.some(({ appId }) => appId === id));
  const isInWindow = useIsDetachedWindowOpen("app", id);
  // The separate window is named first, even if the app is live here as well. An app that is shown
  // here, or not live at all, gives false and keeps its bare name.
  const state = isInWindow ? t("Открыт в отдельном окне") : isLive && !isShown && t("Свёрнуто, работает");
  const label = state ? `${name} — ${state}` : name;
  return (
    <AppTileMenu tile={tile} layoutEntries={layoutEntries}>
      <button
        type="button"
        data-testid="rail-app-tile"
        data-open-in-window={isInWindow || undefined}
        aria-label={isPinned ? `${label}, ${t("закреплено")}` : label}
        title={label}
        aria-current={isShown ? "page" : undefined}
        disabled={isBusy}
        onClick={() => open(tile)}
        onPointerEnter={() => markAppSeen(id)}
        className={mergeClassNames(
          "relative flex w-full justify-center outline-none focus-visible:[&>span]:focus-ring",
          !url && "opacity-60",
        )}
      >
        {(isLive || isInWindow) && <OpenMark isShown={isShown || isInWindow} />}
        <span className={DROP_TARGET_CLASS}>
          <MarkedAppIcon tile={tile} size="rail" />
        </span>
      </button>
    </AppTileMenu>
  );
}
