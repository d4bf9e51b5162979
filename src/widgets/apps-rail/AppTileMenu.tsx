import type { ReactElement } from "react";
import { useRefreshAppsCatalog } from "@/entities/apps/queries";
import { ContextMenuEntries } from "@/features/apps/AppMenuEntries";
import { AppTileHeader } from "@/features/apps/AppTileHeader";
import { buildAppMenuEntries } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";

/** What a right click or a long press on an app offers. */
export function AppTileMenu({ tile, children }: { tile: InstalledAppTile; children: ReactElement }) {
  const { handlersFor } = useInstalledAppActions();
  // Only it knows whether there is something newer.
  const refreshCatalog = useRefreshAppsCatalog();
  return (
    <ContextMenu onOpenChange={(isOpen) => isOpen && refreshCatalog()}>
      <ContextMenuTrigger render={children} />
      <ContextMenuContent className="min-w-64">
        <AppTileHeader tile={tile} />
        <ContextMenuSeparator />
        <ContextMenuEntries entries={buildAppMenuEntries(tile, handlersFor(tile), { includeOpen: true })} />
      </ContextMenuContent>
    </ContextMenu>
  );
}
