import { useEffect, useMemo } from "react";
import { useInstalledAppsQuery, useIsInstalledListPartial } from "@/entities/apps/queries";
import { bridgeInstallation } from "@/entities/bridges/installation";
import { useUnreadIds } from "@/entities/conversations/rows";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { useRecentSurfacesStore } from "./store";
import {
  appSurfaceInfo,
  type RecentSurfaceInfo,
  selectRecentSurfaceInfo,
  UNKNOWN_SURFACE,
} from "./surfaceInfo";
import type { RecentSurfaceEntry } from "./surfaces";

export interface ResolvedRecentSurface
  extends RecentSurfaceEntry,
    Pick<RecentSurfaceInfo, "avatarUrl" | "unread" | "isSystemChat"> {
  displayTitle: string | null;
}

/** The places as they are called and look now, without those that are gone. */
export function useResolvedRecentSurfaces(
  teamId: string,
  list: readonly RecentSurfaceEntry[],
): ResolvedRecentSurface[] {
  const placesAre = list.map(({ key, streamId }) => `${key} ${streamId}`).join();
  const unreadIds = useUnreadIds(teamId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new titles and times look nothing up anew
  const select = useMemo(() => selectRecentSurfaceInfo(list, unreadIds), [placesAre, unreadIds]);
  const { data: infos } = useTeamOverviewSelect(teamId, select);
  // Bridges often look like the app that owns them.
  const hasApps = { enabled: list.some(({ kind }) => kind === "app" || kind === "bridge") };
  const { data: apps } = useInstalledAppsQuery(hasApps);
  const isPartial = useIsInstalledListPartial(hasApps);

  const items = useMemo(
    () =>
      list.flatMap((entry) => {
        const info =
          entry.kind === "app" ? appSurfaceInfo(entry.id, { apps, isPartial }) : infos?.[entry.key];
        const { title, exists, bridgeAppId, ...look } = info ?? UNKNOWN_SURFACE;
        if (exists === false) return [];
        const owner = entry.kind === "bridge" ? bridgeInstallation(apps, entry.id, bridgeAppId) : null;
        const avatarUrl = look.avatarUrl ?? owner?.avatarUrl ?? null;
        return { ...entry, ...look, avatarUrl, displayTitle: title ?? entry.title };
      }),
    [list, infos, apps, isPartial],
  );
  useEffect(() => {
    const { rename } = useRecentSurfacesStore.getState();
    for (const { key, displayTitle } of items) if (displayTitle) rename(key, displayTitle);
  }, [items]);
  return items;
}
