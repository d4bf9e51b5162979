import { isSharedInstallation } from "@/entities/apps/access";
import type { CatalogApp, Installation } from "@/entities/apps/records";
import { hasKnownUpdate } from "@/entities/apps/updates";

/** What others have shared with the viewer isn't his. */
export const ownInstallationsOf = (installations: readonly Installation[], appGlobalId: string) =>
  installations.filter((app) => app.appGlobalId === appGlobalId && !isSharedInstallation(app));

export const outdatedInstallationsOf = (installations: readonly Installation[], item: CatalogApp) =>
  ownInstallationsOf(installations, item.id).filter((app) => hasKnownUpdate(app, [item]));

export type CatalogAppInstallState = "outdated" | "installed" | "none";

export function catalogAppInstallState(
  installations: readonly Installation[],
  item: CatalogApp,
): CatalogAppInstallState {
  if (outdatedInstallationsOf(installations, item).length > 0) return "outdated";
  return item.isInstalled || ownInstallationsOf(installations, item.id).length > 0 ? "installed" : "none";
}
