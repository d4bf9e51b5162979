/*
 * Draws one installed app as a tile that opens the app on tap, wrapped in a menu that also
 * receives the layout entries passed in by the page. The class names of the tile and its caption
 * are exported so that folders look the same in the grid.
 */
import { useAppOp } from "@/entities/apps/operationsStore";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppTileMenu } from "@/widgets/apps-rail/AppTileMenu";
import { MarkedAppIcon } from "@/widgets/apps-rail/MarkedAppIcon";

export const TILE_CLASS =
  "flex min-w-0 flex-col items-center gap-2 rounded-2xl px-1 pt-3 pb-2 outline-none focus-visible:focus-ring";
/**
 * The caption has a fixed height and at most two lines, so short and long names take the same room
 * and tiles in a row stay even.
 */
export const TILE_NAME_CLASS = "wrap-break-word line-clamp-2 h-8 w-full text-center text-xs";

interface MobileAppTileProps {
  tile: InstalledAppTile;
  /**
   * Entries for moving the app into a folder or out of it, built by the caller, who knows the
   * layout.
   */
  layoutEntries: readonly AppMenuEntry[];
}

export function MobileAppTile({ tile, layoutEntries }: MobileAppTileProps) {
  const { open } = useInstalledAppActions();
  // While an operation on the app is under way the button is disabled and dimmed. An app without a
  // url is dimmed a little less but can still be tapped, and open() gets it like any other.
  const isBusy = useAppOp(tile.id) !== null;
  return (
    <AppTileMenu tile={tile} layoutEntries={layoutEntries}>
      <button
        type="button"
        disabled={isBusy}
        onClick={() => open(tile)}
        className={mergeClassNames(TILE_CLASS, isBusy ? "opacity-60" : !tile.url && "opacity-70")}
      >
        <MarkedAppIcon tile={tile} size="phone" />
        <span className={TILE_NAME_CLASS}>{tile.name}</span>
      </button>
    </AppTileMenu>
  );
}
