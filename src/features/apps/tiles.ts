import { isManagerRole, isSharedInstallation } from "@/entities/apps/access";
import { appDisplayName, installedAppUrl } from "@/entities/apps/addresses";
import {
  activeRebuild,
  isInstallationStopped,
  isRunningDespiteStatus,
  isRunningStatus,
} from "@/entities/apps/installationStates";
import type { CatalogApp, ImageRebuild, Installation, InstallationRole } from "@/entities/apps/records";
import { hasKnownUpdate, mayHaveUpdate } from "@/entities/apps/updates";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** An installed app, with what the viewer may do with it. */
export interface InstalledAppTile {
  /** Of the installation. */
  id: string;
  name: string;
  avatarUrl: string | null;
  isRunning: boolean;
  isStopped: boolean;
  /** Null while it has no address. */
  url: string | null;
  /** Null for the viewer's own. */
  sharedRole: InstallationRole | null;
  sharedByUserId: string | null;
  isOwner: boolean;
  /** Starts, stops and sets it up; only such people see its state. */
  canManage: boolean;
  hasSettings: boolean;
  canShare: boolean;
  /** For everybody. */
  canRemove: boolean;
  canRemoveFromMe: boolean;
  canUpdate: boolean;
  hasKnownUpdate: boolean;
  isBuilder: boolean;
  rebuild: ImageRebuild | null;
  app: Installation;
}

/** Everybody has a builder of his own. */
export const canShareByLink = ({ canShare, isBuilder }: InstalledAppTile) => canShare && !isBuilder;

/** Each in the order of the list. */
export interface InstalledAppGroups {
  mine: readonly InstalledAppTile[];
  shared: readonly InstalledAppTile[];
}

type Roles = Readonly<Record<string, InstallationRole>>;

function buildInstalledAppTile(
  app: Installation,
  catalog: readonly CatalogApp[],
  roles: Roles,
): InstalledAppTile {
  const isShared = isSharedInstallation(app);
  const sharedRole = isShared ? app.role || roles[app.id] || "USER" : null;
  const canManage = !sharedRole || isManagerRole(sharedRole);
  const isOwner = app.isOwner === true;
  const rebuild = activeRebuild(app);
  const offer = catalog.find(({ id }) => id === app.appGlobalId);
  // An empty list hasn't been loaded yet.
  const isInCatalog = offer !== undefined || catalog.length === 0;
  return {
    id: app.id,
    name: appDisplayName(app),
    avatarUrl: app.avatarUrl ?? null,
    isRunning: isRunningStatus(app) || isRunningDespiteStatus(app),
    isStopped: isInstallationStopped(app) && !rebuild,
    url: installedAppUrl(app),
    sharedRole,
    sharedByUserId: (isShared && app.installedBy) || null,
    isOwner,
    canManage,
    hasSettings: canManage && app.hasSettings === true,
    canShare: isOwner || sharedRole === "ADMIN",
    canRemove: !isShared,
    canRemoveFromMe: isShared,
    canUpdate: canManage && isInCatalog && mayHaveUpdate(app, catalog),
    hasKnownUpdate: hasKnownUpdate(app, catalog),
    isBuilder: offer?.isBuilder ?? false,
    rebuild,
    app,
  };
}

/** `roles`: those that the installations themselves don't tell. */
export function splitInstalledApps(
  installations: readonly Installation[],
  catalog: readonly CatalogApp[],
  roles: Roles = {},
): InstalledAppGroups {
  const tiles = installations.map((app) => buildInstalledAppTile(app, catalog, roles));
  return {
    mine: tiles.filter(({ sharedRole }) => !sharedRole),
    shared: tiles.filter(({ sharedRole }) => sharedRole),
  };
}

export function findInstalledAppTile(
  { mine, shared }: InstalledAppGroups,
  installationId: string | null,
): InstalledAppTile | null {
  const id = normalizeWireId(installationId);
  return [...mine, ...shared].find((tile) => tile.id === id) ?? null;
}
