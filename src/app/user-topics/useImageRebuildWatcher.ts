import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { installedAppsCache } from "@/entities/apps/cache";
import { activeRebuild } from "@/entities/apps/installationStates";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { parseSystemNotification, readImageRebuildNotice } from "@/entities/messages/systemNotification";
import { USER_CHANNEL_EVENTS } from "@/entities/team-overview/payloads";
import { chatsUserTopic } from "@/shared/lib/addresses/topics";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** The service may be a little late itself. */
const GRACE_MS = 15_000;

/** Notices when an app's image is ready: the service says so in its own chat only, or not at all. */
export function useImageRebuildWatcher({ teamId, enabled }: { teamId: string; enabled: boolean }): void {
  const client = useQueryClient();
  const token = useTeamTokenQuery(teamId || undefined).data;
  useTeamSocketTopic({
    teamId,
    token,
    enabled,
    topic: chatsUserTopic(),
    onMessage({ event, payload }) {
      const wire = asRecord(payload);
      if (event !== USER_CHANNEL_EVENTS.messageAdded || wire?.thread_type !== "SYSTEM_CHAT") return;
      const notification = parseSystemNotification(asRecord(wire.message)?.system);
      const installationId =
        notification?.category === "APPLICATION" && normalizeWireId(notification.data?.installation_id);
      if (installationId) void installedAppsCache.invalidateDetail(client, installationId);
      const rebuild = readImageRebuildNotice(notification);
      if (!rebuild) return;
      installedAppsCache.invalidateInstalledThrottled(client);
      installedAppsCache.invalidateOverview(client, teamId);
      if (rebuild.kind === "PUBLISH") installedAppsCache.invalidateCatalogThrottled(client);
    },
  });

  const { data = [] } = useInstalledAppsQuery({ enabled });
  const deadline = Math.min(...data.map((app) => activeRebuild(app)?.deadlineAt ?? Number.POSITIVE_INFINITY));
  useEffect(() => {
    if (!enabled || !Number.isFinite(deadline)) return;
    const look = () => installedAppsCache.invalidateInstalledThrottled(client);
    const timer = setTimeout(look, deadline + GRACE_MS - Date.now());
    return () => clearTimeout(timer);
  }, [client, enabled, deadline]);
}
