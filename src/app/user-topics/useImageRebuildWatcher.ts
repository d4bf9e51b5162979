import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { installedAppsCache } from "@/entities/apps/cache";
import { activeRebuild } from "@/entities/apps/installationStates";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { parseSystemNotification, readImageRebuildNotice } from "@/entities/messages/systemNotification";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { UserTopic } from "./userTopic";

/** The service may be a little late itself. */
const GRACE_MS = 15_000;

/** That an app's image is ready the service says in its own chat only, or not at all. */
export function imageRebuilt({ client, teamId }: UserTopic, payload: unknown): void {
  const wire = asRecord(payload);
  if (wire?.thread_type !== "SYSTEM_CHAT") return;
  const notification = parseSystemNotification(asRecord(wire.message)?.system);
  const installationId =
    notification?.category === "APPLICATION" && normalizeWireId(notification.data?.installation_id);
  if (installationId) void installedAppsCache.refetchDetailNow(client, installationId);
  const rebuild = readImageRebuildNotice(notification);
  if (!rebuild) return;
  installedAppsCache.refetchInstalledSoon(client);
  installedAppsCache.refetchOverviewSoon(client, teamId);
  if (rebuild.kind === "PUBLISH") installedAppsCache.refetchCatalogSoon(client);
}

/** Looks when an image should be ready of which nothing was said. */
export function useImageRebuildWatcher({ enabled }: { enabled: boolean }): void {
  const client = useQueryClient();
  const { data = [] } = useInstalledAppsQuery({ enabled });
  const deadline = Math.min(...data.map((app) => activeRebuild(app)?.deadlineAt ?? Number.POSITIVE_INFINITY));
  useEffect(() => {
    if (!enabled || !Number.isFinite(deadline)) return;
    const look = () => installedAppsCache.refetchInstalledSoon(client);
    const timer = setTimeout(look, deadline + GRACE_MS - Date.now());
    return () => clearTimeout(timer);
  }, [client, enabled, deadline]);
}
