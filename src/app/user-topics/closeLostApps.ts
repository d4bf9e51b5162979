import type { QueryClient } from "@tanstack/react-query";
import { type InstalledApps, installedAppsCache } from "@/entities/apps/cache";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useTeamsStore } from "@/entities/teams/store";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { refetchAfterJoin } from "@/shared/lib/query/refetchSoon";

/** Asks for the installed apps anew, and closes those that were removed while nobody listened. */
export async function closeLostApps(client: QueryClient, teamId: string): Promise<void> {
  const { installed } = installedAppsCache.keys;
  const idsOf = (apps?: InstalledApps) => new Set(apps?.installations.map(({ id }) => id));
  const before = idsOf(readQueryData<InstalledApps>(client, installed));
  await refetchAfterJoin(client, installed);
  const apps = readQueryData<InstalledApps>(client, installed);
  // The list is that of the active workspace.
  if (!apps || installedAppsCache.isPartial(apps) || useTeamsStore.getState().activeWorkspaceId !== teamId)
    return;
  const listed = idsOf(apps);
  const { live, close } = useOpenAppStore.getState();
  for (const view of live) {
    if (view.teamId === teamId && before.has(view.appId) && !listed.has(view.appId)) close(view.appId);
  }
}
