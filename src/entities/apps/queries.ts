/*
 * Reads the viewer's apps, the market's catalog and details of single apps through React Query,
 * under the keys of `installedAppsCache`. The list of installations is one cache entry: the hooks
 * select from it, and `findInstallation` reads or refreshes it outside of rendering. The hooks
 * wait for an active workspace, and the request functions ask for the team only when they run. No
 * team is passed to the keys, so a subscription made on import resets the cache when another
 * workspace becomes active.
 */
import {
  type QueryClient,
  type UseQueryResult,
  useQueries,
  useQuery,
  useQueryClient,
} from "@tanstack/react-query";
import { useCallback } from "react";
import { useActiveWorkspaceId, useTeamsStore } from "@/entities/teams/store";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { EXTERNAL_SOURCE_META } from "@/shared/lib/query/degradedConnection";
import { queryClient } from "@/shared/lib/query/queryClient";
import { isTransientError } from "@/shared/lib/session/errors";
import { isSharedWithoutRole } from "./access";
import {
  fetchCatalogApp,
  fetchInstalledAppToken,
  listCatalogApps,
  listInstallations,
  listInstallationUsers,
} from "./api";
import { type InstalledApps, installedAppsCache } from "./cache";
import type { AppUser, CatalogApp, Installation, InstallationRole } from "./records";

const { keys } = installedAppsCache;

const CATALOG_INTERVAL_MS = 5 * 60_000;

interface Enabled {
  enabled?: boolean;
}

/**
 * The last workspace that was active, kept even while none is. Going from A to none and back to A
 * resets nothing; from A to none to B resets once, when B arrives.
 */
let shownTeam = useTeamsStore.getState().activeWorkspaceId;
useTeamsStore.subscribe(({ activeWorkspaceId }) => {
  if (!activeWorkspaceId || activeWorkspaceId === shownTeam) return;
  // The first workspace of a session has no predecessor whose data would have to go.
  if (shownTeam) installedAppsCache.reset(queryClient);
  shownTeam = activeWorkspaceId;
});

/**
 * Defined outside the hook, so that `select` stays the same function between renders and React
 * Query needn't run it again on unchanged data.
 */
const installationsOf = ({ installations }: InstalledApps) => installations;

/**
 * Shared by the hook and by `findInstallation`, so that both fill the same entry in the same way.
 * Without `teamId` the team is looked up when the request starts, not when these options are made.
 */
const installedApps = (client: QueryClient, teamId?: string) => ({
  queryKey: keys.installed,
  queryFn: async ({ signal }: { signal: AbortSignal }) =>
    installedAppsCache.mergeInstalled(client, await listInstallations(teamId ?? activeTeam(), { signal })),
});

/** Asks the service when the list lacks it. Undefined: it isn't known, and null: the viewer doesn't have it. */
export async function findInstallation(
  client: QueryClient,
  id: string,
): Promise<Installation | null | undefined> {
  const find = (apps?: InstalledApps) => apps?.installations.find((app) => app.id === id);
  const known = find(readQueryData<InstalledApps>(client, keys.installed));
  if (known) return known;
  // With a `staleTime` of 0 even a fresh list is asked for again, since the cached one has just
  // failed to name the app. A failed request rejects; it isn't turned into undefined.
  const apps = await client.fetchQuery({ ...installedApps(client), staleTime: 0 });
  // Absence proves something only in a complete list: there it gives null, in a partial one
  // undefined.
  return find(apps) ?? (installedAppsCache.isPartial(apps) ? undefined : null);
}

function useInstalledApps<Selected>(
  select: (apps: InstalledApps) => Selected,
  enabled: boolean,
): UseQueryResult<Selected> {
  const client = useQueryClient();
  // Subscribes to the workspace, so the query starts by itself as soon as there is one.
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery<InstalledApps, Error, Selected>({
    ...installedApps(client),
    enabled: enabled && hasTeam,
    select,
  });
}

export const useInstalledAppsQuery = ({ enabled = true }: Enabled = {}): UseQueryResult<Installation[]> =>
  useInstalledApps(installationsOf, enabled);

/** There may be apps that the list lacks, so nothing may be concluded from their absence. */
export const useIsInstalledListPartial = ({ enabled = true }: Enabled = {}): boolean =>
  useInstalledApps(installedAppsCache.isPartial, enabled).data ?? true;

/**
 * Asks again every 300,000 ms, five minutes, while a component uses it.
 */
export function useAppsCatalogQuery({ enabled = true }: Enabled = {}): UseQueryResult<CatalogApp[]> {
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery({
    queryKey: keys.catalog,
    queryFn: ({ signal }) => listCatalogApps(activeTeam(), { signal }),
    refetchInterval: CATALOG_INTERVAL_MS,
    enabled: enabled && hasTeam,
  });
}

export function useRefreshAppsCatalog(): () => void {
  const client = useQueryClient();
  // Keeps its identity while the client is the same, so it can stand in the dependencies of an
  // effect.
  return useCallback(() => installedAppsCache.refreshCatalog(client), [client]);
}

export function useCatalogAppQuery(
  appGlobalId: string | null,
  { enabled = true }: Enabled = {},
): UseQueryResult<CatalogApp> {
  const client = useQueryClient();
  const hasTeam = Boolean(useActiveWorkspaceId());
  // A null id still needs some key, as hooks can't be skipped; `enabled` keeps that query from
  // starting on its own.
  return useQuery({
    queryKey: keys.catalogApp(appGlobalId ?? ""),
    async queryFn({ signal }) {
      const app = await fetchCatalogApp(activeTeam(), appGlobalId ?? "", { signal });
      // One answer serves two places: the shared cache is brought in line with it before it
      // becomes this query's own data.
      installedAppsCache.syncCatalogItem(client, app);
      return app;
    },
    enabled: enabled && hasTeam && Boolean(appGlobalId),
  });
}

export function useInstallationUsersQuery(
  installationId: string | null,
  { enabled = true }: Enabled = {},
): UseQueryResult<AppUser[]> {
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery({
    queryKey: keys.shareUsers(installationId ?? ""),
    queryFn: ({ signal }) => listInstallationUsers(activeTeam(), installationId ?? "", { signal }),
    enabled: enabled && hasTeam && Boolean(installationId),
  });
}

/**
 * Whether focus or a new connection may ask for a role again. After a lasting error they don't, as
 * the answer would hardly differ; after a passing one, or none, they may.
 */
const mayHelp = ({ state }: { state: { error: unknown } }) => !state.error || isTransientError(state.error);

/** The viewer's roles in the apps shared with him, by installation, where the list doesn't tell them. */
export function useSharedAppRoles(
  installations: readonly Installation[],
  { enabled = true }: Enabled = {},
): Readonly<Record<string, InstallationRole>> {
  const hasTeam = Boolean(useActiveWorkspaceId());
  // One request goes out for each of these, so apps whose role needs no lookup are left out first.
  const ids = installations.filter(isSharedWithoutRole).map(({ id }) => id);
  return useQueries({
    queries: ids.map((id) => ({
      queryKey: keys.role(id),
      queryFn: async ({ signal }: { signal: AbortSignal }) =>
        (await fetchInstalledAppToken(activeTeam(), id, { signal })).role,
      enabled: enabled && hasTeam,
      refetchOnWindowFocus: mayHelp,
      refetchOnReconnect: mayHelp,
      meta: EXTERNAL_SOURCE_META,
    })),
    // Results come in the order of `ids`, so the index pairs them. A role that is loading or has
    // failed gets no entry: if only the second of two has arrived, the record holds that one
    // alone. Callers must take a missing entry as unknown, not as USER.
    combine: (results) =>
      Object.fromEntries(
        ids.flatMap((id, index) => (results[index]?.data ? [[id, results[index].data]] : [])),
      ),
  });
}
