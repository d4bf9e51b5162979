/*
 * Picks, from the catalog apps not installed yet, the first builder in market order and up to
 * three others.
 */
import { inMarketOrder } from "@/entities/apps/marketOrder";
import type { CatalogApp, Installation } from "@/entities/apps/records";

const POPULAR_APPS_LIMIT = 3;

/** What somebody without apps could launch. */
export function suggestApps(catalog: readonly CatalogApp[], installations: readonly Installation[]) {
  // An installation points to its catalog app by appGlobalId, so that is compared and not the
  // installation's own id.
  const isNew = ({ id }: CatalogApp) => !installations.some(({ appGlobalId }) => appGlobalId === id);
  const offered = inMarketOrder(catalog.filter(isNew));
  return {
    builder: offered.find(({ isBuilder }) => isBuilder),
    popular: offered.filter(({ isBuilder }) => !isBuilder).slice(0, POPULAR_APPS_LIMIT),
  };
}
