import { type TeamFolders, teamFoldersCache } from "@/entities/folders/cache";
import { useActiveFolderStore } from "@/entities/folders/store";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import type { FOLDER_EVENTS } from "@/entities/team-overview/payloads";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { NO_HURRY } from "@/shared/lib/query/refetchSoon";
import { asRecord } from "@/shared/lib/wire/fields";
import { breadcrumbOnce, keysOf, type UserTopic } from "./userTopic";

type FolderEvent = (typeof FOLDER_EVENTS)[number];
type FolderEventOperation = Exclude<keyof typeof teamFoldersCache.events, "bridgeThreadFolderItem">;

const FOLDER_EVENT_APPLIERS: Record<FolderEvent, FolderEventOperation> = {
  folder_created: "folderCreated",
  folder_updated: "folderUpdated",
  folder_deleted: "folderDeleted",
  folder_item_added: "folderItemAdded",
  folder_item_removed: "folderItemRemoved",
  folders_reordered: "foldersReordered",
};

const isKnown = (event: string): event is FolderEvent => Object.hasOwn(FOLDER_EVENT_APPLIERS, event);

/** Into the cached folders; what can't be applied there loads them again. */
export function folderRealtimeBridge({ client, teamId }: UserTopic, event: string, payload: unknown): void {
  if (!isKnown(event)) {
    breadcrumbOnce(event, `folderRealtimeBridge: unknown folder event ${event}`, { teamId });
    teamFoldersCache.refetchSoon(client, teamId, NO_HURRY);
    return;
  }
  const outcome = teamFoldersCache.events[FOLDER_EVENT_APPLIERS[event]](client, teamId, payload);
  const { applied, drift } = outcome;
  const reason = applied ? null : outcome.reason;
  if (drift) {
    const message = `folderRealtimeBridge: ${event} payload drift (extra keys)`;
    breadcrumbOnce(`${event}:drift:${drift}`, message, { teamId, extraKeys: drift });
  }
  if (applied && outcome.positionConflict) teamFoldersCache.refetchSoon(client, teamId, NO_HURRY);
  if (reason === "unsupported-item") {
    const itemType = asRecord(payload)?.item_type;
    const message = `folderRealtimeBridge: unsupported item_type in ${event}`;
    breadcrumbOnce(`${event}:item:${itemType}`, message, { teamId, itemType });
    return;
  }
  if (reason === "unparseable") {
    const keys = keysOf(payload);
    const message = `folderRealtimeBridge: unparseable ${event} payload`;
    breadcrumbOnce(`${event}:unparseable:${keys}`, message, { teamId, keys });
  }
  if (reason && reason !== "no-cache") {
    const message = `folderRealtimeBridge: ${event} fell back to refetch (${reason})`;
    breadcrumbOnce(`${event}:refetch:${reason}`, message, { teamId }, "info");
    teamFoldersCache.refetchSoon(client, teamId);
  }
  if (event !== "folder_deleted" || reason === "unparseable") return;
  const left = applied && readQueryData<TeamFolders>(client, teamFoldersCache.keys.list(teamId));
  if (left) {
    const ids = left.folders.map(({ id }) => id);
    useActiveFolderStore.getState().ensureValid(teamId, ids);
  }
  // What was pinned in the folder.
  teamOverviewCache.refetchSoon(client, { teamId });
}
