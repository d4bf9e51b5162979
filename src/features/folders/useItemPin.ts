import { useCallback } from "react";
import type { FolderItemRef } from "@/entities/folders/records";
import { useActiveFolderId } from "@/entities/folders/store";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findItemPinnedAt, useTogglePin } from "./pins";

/** Whether an item is pinned in the folder that the sidebar shows, and the way to change that. */
export function useItemPin(teamId: string, item: FolderItemRef) {
  const folderId = useActiveFolderId(teamId);
  const { itemType, itemId } = item;
  const selectPinned = useCallback(
    (overview: TeamOverviewSnapshot) => findItemPinnedAt(overview, { itemType, itemId }, folderId) !== null,
    [itemType, itemId, folderId],
  );
  const isPinned = useTeamOverviewSelect(teamId, selectPinned).data ?? false;
  return { isPinned, ...useTogglePin(teamId, item, folderId) };
}
