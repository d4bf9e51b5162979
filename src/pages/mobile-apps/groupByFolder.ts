import { type AppsLayout, type AppsLayoutStack, locateApp } from "@/entities/apps-layout/model";
import type { InstalledAppTile } from "@/features/apps/tiles";

export type GridItem = InstalledAppTile | { folder: AppsLayoutStack; tiles: readonly InstalledAppTile[] };

/**
 * The first app of a folder gives it its place. One that holds both own and shared apps stands among the own ones, with
 * all of them.
 */
export function groupByFolder(
  { mine, shared }: { mine: readonly InstalledAppTile[]; shared: readonly InstalledAppTile[] },
  layout: AppsLayout,
): { mine: GridItem[]; shared: GridItem[] } {
  const placed = new Set<AppsLayoutStack>();
  const all = [...mine, ...shared];
  const group = (tiles: readonly InstalledAppTile[]) =>
    tiles.flatMap((tile): GridItem[] => {
      const folder = locateApp(layout, tile.id)?.stack;
      if (!folder) return [tile];
      if (placed.has(folder)) return [];
      placed.add(folder);
      return [{ folder, tiles: folder.apps.flatMap((id) => all.find((member) => member.id === id) ?? []) }];
    });
  return { mine: group(mine), shared: group(shared) };
}
