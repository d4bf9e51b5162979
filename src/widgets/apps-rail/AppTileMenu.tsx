/*
 * Wraps an app's tile in a context menu: a header with the app and who shared it, then its
 * entries. They are built from the tile, its handlers and the layout entries of the caller, so the
 * same menu serves a tile in the rail and a cell in a stack panel. Opening it also refreshes the
 * catalog.
 */
import type { ReactElement } from "react";
import { useRefreshAppsCatalog } from "@/entities/apps/queries";
import { ContextMenuEntries } from "@/features/apps/AppMenuEntries";
import { AppTileHeader } from "@/features/apps/AppTileHeader";
import { type AppMenuEntry, buildAppMenuEntries } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";
import { useSharer } from "./useSharer";

interface AppTileMenuProps {
  tile: InstalledAppTile;
  /** How the app can be arranged where it stands. */
  layoutEntries: readonly AppMenuEntry[];
  /**
   * One element, not any node: the trigger renders as this very element instead of adding a
   * wrapper around it.
   */
  children: ReactElement;
}

/** What a right click or a long press on an app offers. */
export function AppTileMenu({ tile, layoutEntries, children }: AppTileMenuProps) {
  const { handlersFor } = useInstalledAppActions();
  // Only it knows whether there is something newer.
  const refreshCatalog = useRefreshAppsCatalog();
  const sharer = useSharer(tile);
  // The arranging entries go in after the one that opens the app, which is included here.
  const options = { includeOpen: true, afterOpen: layoutEntries };
  return (
    <ContextMenu onOpenChange={(isOpen) => isOpen && refreshCatalog()}>
      <ContextMenuTrigger render={children} />
      <ContextMenuContent className="min-w-64">
        <AppTileHeader tile={tile} sharedByName={sharer?.name} />
        <ContextMenuSeparator />
        <ContextMenuEntries entries={buildAppMenuEntries(tile, handlersFor(tile), options)} />
      </ContextMenuContent>
    </ContextMenu>
  );
}
