import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { transferOffersCache } from "@/entities/app-transfers/cache";
import { installedAppsCache } from "@/entities/apps/cache";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { noteJoin } from "@/entities/apps/wakeStore";
import { bindAppsLayout, readAppsLayout } from "@/entities/apps-layout/store";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { appsUserTopic } from "@/shared/lib/addresses/topics";
import { refetchAfterJoin } from "@/shared/lib/query/refetchSoon";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { applyAppsEvent } from "./appEvents";
import { closeLostApps } from "./closeLostApps";
import { report } from "./userTopic";

const RESYNCED = [
  installedAppsCache.keys.catalog,
  ["installed-app-users"],
  ["installed-app-role"],
  ["app-share-link"],
  ["installed-app-share-links"],
  transferOffersCache.keys.all,
];

/** Keeps the apps of the workspace true, and closes those that the viewer has lost. */
export function useInstalledAppsRealtime({ teamId, enabled }: { teamId: string; enabled: boolean }): void {
  const client = useQueryClient();
  const viewerId = useViewerIn(teamId);
  const token = useTeamTokenQuery(teamId || undefined).data;
  const [hasJoined, setHasJoined] = useState(false);
  const { error, joinCount } = useTeamSocketTopic({
    teamId,
    token,
    enabled,
    topic: appsUserTopic(),
    onMessage: ({ event, payload }) => applyAppsEvent({ client, teamId, viewerId }, event, payload),
  });

  const isReady = enabled && Boolean(token);
  useEffect(() => {
    if (!isReady || !viewerId) return;
    bindAppsLayout(viewerId);
    void readAppsLayout(teamId);
  }, [isReady, viewerId, teamId]);
  useEffect(() => {
    if (joinCount === 0) return;
    setHasJoined(true);
    noteJoin();
    // An app may be open before anybody hears of its end.
    if (joinCount === 1 && useOpenAppStore.getState().live.length > 0) void closeLostApps(client, teamId);
  }, [joinCount, client, teamId]);
  useEffect(() => {
    if (error) report("useInstalledAppsRealtime: ошибка канала apps:user", { reason: error, joinCount });
  }, [error, joinCount]);

  useRejoinResync({
    joinCount,
    enabled,
    // A new socket counts its joins from the beginning, but events were missed all the same.
    forceInitialResync: hasJoined,
    resync() {
      void readAppsLayout(teamId);
      report("rejoin_resync_apps_user", { joinCount }, "info");
      return Promise.all([
        closeLostApps(client, teamId),
        ...RESYNCED.map((key) => refetchAfterJoin(client, key)),
      ]);
    },
  });
}
