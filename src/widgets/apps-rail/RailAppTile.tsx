import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppTileMenu } from "./AppTileMenu";
import { MarkedAppIcon } from "./MarkedAppIcon";
import { OpenMark } from "./OpenMark";
import { DROP_TARGET_CLASS } from "./RailSlot";

interface RailAppTileProps {
  tile: InstalledAppTile;
  isPinned: boolean;
  layoutEntries: readonly AppMenuEntry[];
}

export function RailAppTile({ tile, isPinned, layoutEntries }: RailAppTileProps) {
  const { t } = useI18n();
  const { id, name, url } = tile;
  const { open } = useInstalledAppActions();
  const isBusy = useAppOp(id) !== null;
  const isShown = useOpenAppStore(({ target }) => target?.appId === id);
  const isLive = useOpenAppStore(({ live }) => live.some(({ appId }) => appId === id));
  const label = isLive && !isShown ? `${name} — ${t("Свёрнуто, работает")}` : name;
  return (
    <AppTileMenu tile={tile} layoutEntries={layoutEntries}>
      <button
        type="button"
        data-testid="rail-app-tile"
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
        {isLive && <OpenMark isShown={isShown} />}
        <span className={DROP_TARGET_CLASS}>
          <MarkedAppIcon tile={tile} size="rail" />
        </span>
      </button>
    </AppTileMenu>
  );
}
