import type { CatalogApp, Installation } from "@/entities/apps/records";

const POPULAR_APPS_LIMIT = 3;

/** What somebody without apps could launch. */
export function suggestApps(catalog: readonly CatalogApp[], installations: readonly Installation[]) {
  const isNew = ({ id }: CatalogApp) => !installations.some(({ appGlobalId }) => appGlobalId === id);
  const offered = catalog.filter(isNew);
  const popular = offered
    .filter(({ isBuilder }) => !isBuilder)
    .sort(
      (a, b) => b.installationsCount - a.installationsCount || (b.publishedAt ?? 0) - (a.publishedAt ?? 0),
    );
  return {
    builder: offered.find(({ isBuilder }) => isBuilder),
    popular: popular.slice(0, POPULAR_APPS_LIMIT),
  };
}
