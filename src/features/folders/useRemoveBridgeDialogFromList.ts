import { useMutation, useQueryClient } from "@tanstack/react-query";
import { removeFolderItem, unpinSidebarItem } from "@/entities/folders/api";
import { teamFoldersCache } from "@/entities/folders/cache";
import { applyFolderItemChange, type FolderItemRef } from "@/entities/folders/records";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import type { OverviewBridgeThread } from "@/entities/team-overview/records";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { writeFolders } from "./useFolderMutations";

const itemOf = ({ id, bridgeId }: OverviewBridgeThread): FolderItemRef => ({
  itemType: "BRIDGE_THREAD",
  itemId: id,
  bridgeId,
});

/** A dialog stands among the chats as long as it is pinned or in a folder: this ends all of it. */
export function useRemoveBridgeDialogFromList(teamId: string) {
  const client = useQueryClient();
  const team = { teamId };
  return useMutation({
    async mutationFn(dialog: OverviewBridgeThread) {
      const item = itemOf(dialog);
      for (const { folderId } of dialog.pins) await unpinSidebarItem(teamId, item, folderId);
      for (const folderId of dialog.folderIds) await removeFolderItem(teamId, folderId, item);
    },
    onMutate(dialog) {
      const item = itemOf(dialog);
      teamOverviewCache.postponeLoad(client, team);
      teamOverviewCache.removeBridgeThreadRow(client, team, ({ id }) => id === dialog.id);
      writeFolders(client, teamId, (folders) =>
        folders.map((folder) => applyFolderItemChange(folder, folder.id, item, false)),
      );
    },
    onError(error) {
      if (!isAbortError(error)) appToast.error(translate("Не удалось убрать диалог из списка"));
    },
    onSettled() {
      teamOverviewCache.refetchSoon(client, team);
      teamFoldersCache.refetchSoon(client, teamId);
    },
  });
}
