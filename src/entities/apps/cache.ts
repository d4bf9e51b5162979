import type { QueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { sleepWithSignal } from "@/shared/lib/async/abort";
import { patchQueryData, readQueryData, setQueryDataKeepingUpdatedAt } from "@/shared/lib/query/cacheAccess";
import { queryKindOf } from "@/shared/lib/query/queryKinds";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { randomId } from "@/shared/lib/randomId";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { InstalledList } from "./api";
import type { AppBot } from "./botRecords";
import { isRunningStatus } from "./installationStates";
import type { AppUser, CatalogApp, Installation, InstallationPatch, InstallationRole } from "./records";

/** What the cache keeps of the installed apps, also for the next start. */
export interface InstalledApps {
  installations: Installation[];
  /** The page that was told of all of them; null while there may be more. */
  wholeOn: string | null;
}

const THIS_PAGE = randomId("page");

const keys = {
  catalog: ["apps-catalog"],
  catalogApp: (appGlobalId: string) => ["apps-catalog", "app", appGlobalId],
  installed: ["installed-apps"],
  shareUsers: (installationId: string) => ["installed-app-users", installationId],
  shareLinkPreview: (key: string) => ["app-share-link", key],
  shareLinks: (installationId: string) => ["installed-app-share-links", installationId],
  token: (installationId: string) => ["installed-app-token", installationId],
  detail: (installationId: string) => ["installed-app-detail", installationId],
  role: (installationId: string) => ["installed-app-role", installationId],
};

const CATALOG_REST_MS = 15_000;

const readInstalled = (client: QueryClient) =>
  readQueryData<InstalledApps>(client, keys.installed)?.installations ?? [];

/** An event tells one thing, the rest of the list stays as old as it was. */
function changeInstalled(
  client: QueryClient,
  change: (installations: readonly Installation[]) => Installation[],
): void {
  setQueryDataKeepingUpdatedAt<InstalledApps>(
    client,
    keys.installed,
    (apps) => apps && { ...apps, installations: change(apps.installations) },
    { preserveUpdatedAt: true },
  );
}

/** Gives whether the installation is in the list. */
function changeOne(
  client: QueryClient,
  installationId: string,
  change: (installation: Installation) => Installation,
): boolean {
  const old = readInstalled(client).find(({ id }) => id === installationId);
  if (!old) return false;
  const next = change(old);
  if (JSON.stringify(next) !== JSON.stringify(old)) {
    changeInstalled(client, (list) => list.map((item) => (item === old ? next : item)));
  }
  return true;
}

/** The apps of the workspace that is active: the keys name none. */
export const installedAppsCache = {
  keys,

  /** Null while the list isn't known. */
  readInstalled: (client: QueryClient) =>
    readQueryData<InstalledApps>(client, keys.installed)?.installations ?? null,

  /** For another workspace. */
  reset(client: QueryClient): void {
    void client.resetQueries({ predicate: ({ queryKey }) => queryKindOf(queryKey).isOfActiveTeam });
  },

  /** What a new answer makes of the list. One that lacks some servers takes no app off the screen. */
  mergeInstalled(client: QueryClient, { installations, isPartial }: InstalledList): InstalledApps {
    if (!isPartial) return { installations, wholeOn: THIS_PAGE };
    const ids = new Set(installations.map(({ id }) => id));
    const others = readInstalled(client).filter(({ id }) => !ids.has(id));
    return { installations: [...installations, ...others], wholeOn: null };
  },
  /** Whether there may be apps that this page wasn't told of. A list from an earlier start may be old. */
  isPartial: ({ wholeOn }: InstalledApps): boolean => wholeOn !== THIS_PAGE,

  refetchInstalledNow: (client: QueryClient) => client.invalidateQueries({ queryKey: keys.installed }),
  refetchDetailNow: (client: QueryClient, installationId: string) =>
    client.invalidateQueries({ queryKey: keys.detail(installationId) }),
  refetchCatalogNow: (client: QueryClient) => client.invalidateQueries({ queryKey: keys.catalog }),
  refetchOverviewSoon: (client: QueryClient, teamId: string | null) =>
    void (teamId && teamOverviewCache.refetchSoon(client, { teamId })),

  refetchInstalledSoon: (client: QueryClient) => refetchSoon(client, keys.installed),
  refetchCatalogSoon: (client: QueryClient) => refetchSoon(client, keys.catalog),
  refetchShareUsersSoon: (client: QueryClient, installationId: string) =>
    refetchSoon(client, keys.shareUsers(installationId)),
  refetchRoleSoon: (client: QueryClient, installationId: string) =>
    refetchSoon(client, keys.role(installationId)),
  refetchShareLinksSoon(client: QueryClient): void {
    refetchSoon(client, ["app-share-link"]);
    refetchSoon(client, ["installed-app-share-links"]);
  },

  /** For whoever comes to the market: only its list, and not when it has just been loaded. */
  refreshCatalog(client: QueryClient, minAgeMs = CATALOG_REST_MS): void {
    const { fetchStatus, dataUpdatedAt = 0 } = client.getQueryState(keys.catalog) ?? {};
    if (fetchStatus === "fetching" || Date.now() - dataUpdatedAt < minAgeMs) return;
    void client.invalidateQueries({ queryKey: keys.catalog, exact: true });
  },

  /** The page of an app may know of a newer version than the list. */
  syncCatalogItem(client: QueryClient, { id, latestVersion, publishedAt }: CatalogApp): void {
    const apps = readQueryData<CatalogApp[]>(client, keys.catalog);
    const old = apps?.find((app) => app.id === id);
    if (!old) return;
    const next = {
      ...old,
      latestVersion: latestVersion ?? old.latestVersion,
      publishedAt: publishedAt ?? old.publishedAt,
    };
    if (next.latestVersion === old.latestVersion && next.publishedAt === old.publishedAt) return;
    setQueryDataKeepingUpdatedAt<CatalogApp[]>(
      client,
      keys.catalog,
      (apps) => apps?.map((app) => (app === old ? next : app)),
      { preserveUpdatedAt: true },
    );
  },

  setRole: (client: QueryClient, installationId: string, role: InstallationRole) =>
    void client.setQueryData(keys.role(installationId), role),

  /** Some answers leave out what people may do. */
  setShareUsers: (client: QueryClient, installationId: string, users: readonly AppUser[]) =>
    void client.setQueryData<AppUser[]>(keys.shareUsers(installationId), (known) =>
      users.map((user) => ({
        ...user,
        accessType: user.accessType ?? known?.find(({ id }) => id === user.id)?.accessType,
      })),
    ),
  patchShareUser: (client: QueryClient, installationId: string, user: AppUser) =>
    patchQueryData<AppUser[]>(client, keys.shareUsers(installationId), (users) =>
      users?.map((known) => (known.id === user.id ? { ...known, ...withoutAbsent(user) } : known)),
    ),
  removeShareLink: (client: QueryClient, installationId: string, linkId: string) =>
    patchQueryData<{ id: string }[]>(client, keys.shareLinks(installationId), (links) =>
      links?.filter(({ id }) => id !== linkId),
    ),
  upsertInstallation(client: QueryClient, installation: Installation): void {
    const isKnown = changeOne(client, installation.id, (old) => ({ ...old, ...installation }));
    if (!isKnown) changeInstalled(client, (list) => [...list, installation]);
  },

  removeRole: (client: QueryClient, installationId: string) =>
    client.removeQueries({ queryKey: keys.role(installationId) }),
  removeShareUsers: (client: QueryClient, installationId: string) =>
    client.removeQueries({ queryKey: keys.shareUsers(installationId) }),
  removeToken: (client: QueryClient, installationId: string) =>
    client.removeQueries({ queryKey: keys.token(installationId) }),

  /** Each gives whether the installation was in the list. */
  events: {
    /** Everybody hears the same event, so what it says of the viewer's own part in the app isn't true of him. */
    installationUpdated: (client: QueryClient, installationId: string, patch: InstallationPatch): boolean =>
      changeOne(client, installationId, (old) => {
        const { id, avatarUrl, isOwner, role, owner } = old;
        return { ...old, ...patch, id, avatarUrl, isOwner, role, owner };
      }),

    installationRemoved(client: QueryClient, installationId: string): boolean {
      const isKnown = readInstalled(client).some(({ id }) => id === installationId);
      if (isKnown) changeInstalled(client, (list) => list.filter(({ id }) => id !== installationId));
      return isKnown;
    },

    digitalUserUpdated(client: QueryClient, installationId: string, patch: AppBot): boolean {
      const patched = (bot: AppBot) => (bot.id === patch.id ? { ...bot, ...patch } : bot);
      return changeOne(client, installationId, (old) => ({
        ...old,
        bot: old.bot && patched(old.bot),
        bots: old.bots?.map(patched),
      }));
    },
  },

  /** After a start or a stop: false when the list doesn't show it in time. */
  async waitForInstallRunning(
    client: QueryClient,
    installationId: string,
    isRunning: boolean,
    { pollMs = 3000, limitMs = 60_000 } = {},
  ): Promise<boolean> {
    const deadline = Date.now() + limitMs;
    for (;;) {
      await client.refetchQueries({ queryKey: keys.installed, exact: true });
      const installation = readInstalled(client).find(({ id }) => id === installationId);
      if (installation && isRunningStatus(installation) === isRunning) return true;
      if (Date.now() + pollMs > deadline) return false;
      await sleepWithSignal(pollMs);
    }
  },
};
