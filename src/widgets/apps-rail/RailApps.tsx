import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { useInstalledAppTiles } from "@/features/apps/useInstalledAppTiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { MarketRailButton } from "@/widgets/market-app/MarketRailButton";
import { AppTileMenu } from "./AppTileMenu";
import { MarkedAppIcon } from "./MarkedAppIcon";

/** The installed apps, a click away from every page. */
export default function RailApps() {
  const { groups, isLoading } = useInstalledAppTiles();
  return (
    <div
      data-testid="rail-apps-group"
      className="flex min-h-0 w-full flex-1 flex-col items-center gap-2 overflow-y-auto py-2 [scrollbar-width:none]"
    >
      <MarketRailButton />
      {isLoading && [0, 1, 2].map((place) => <Skeleton key={place} className="size-11 rounded-xl" />)}
      {[...groups.mine, ...groups.shared].map((tile) => (
        <RailAppTile key={tile.id} tile={tile} />
      ))}
    </div>
  );
}

function RailAppTile({ tile }: { tile: InstalledAppTile }) {
  const { t } = useI18n();
  const { id, name, url } = tile;
  const { open } = useInstalledAppActions();
  const isBusy = useAppOp(id) !== null;
  const isShown = useOpenAppStore(({ target }) => target?.appId === id);
  const isLive = useOpenAppStore(({ live }) => live.some(({ appId }) => appId === id));
  const label = isLive && !isShown ? `${name} — ${t("Свёрнуто, работает")}` : name;
  return (
    <AppTileMenu tile={tile}>
      <button
        type="button"
        data-testid="rail-app-tile"
        aria-label={label}
        title={label}
        aria-current={isShown ? "page" : undefined}
        disabled={isBusy}
        onClick={() => open(tile)}
        onPointerEnter={() => markAppSeen(id)}
        className={mergeClassNames(
          "relative flex w-full shrink-0 justify-center outline-none [&>span]:rounded-xl focus-visible:[&>span]:focus-ring",
          !url && "opacity-60",
        )}
      >
        {isLive && (
          <i
            className={mergeClassNames(
              "absolute top-1/2 left-0 -translate-y-1/2 bg-primary",
              isShown ? "h-6 w-[3px] rounded-r-full" : "left-1.5 size-1 rounded-full bg-muted-foreground",
            )}
          />
        )}
        <MarkedAppIcon tile={tile} size="rail" />
      </button>
    </AppTileMenu>
  );
}
