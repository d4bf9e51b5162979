import { useLinkBridgeDialog } from "@/entities/bridges/mutations";
import { pinSidebarItem } from "@/entities/folders/api";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamOverview } from "@/entities/team-overview/queries";
import type { OverviewBridgeThread } from "@/entities/team-overview/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import { useRemoveBridgeDialogFromList } from "@/features/folders/useRemoveBridgeDialogFromList";
import { noLineText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

interface BridgeDialogPins {
  /** Where the service keeps dialogs among the chats at all. */
  isSupported: boolean;
  findKept(dialogId: string): OverviewBridgeThread | undefined;
  keep(dialogId: string): void;
  isKeeping: boolean;
  remove(kept: OverviewBridgeThread): void;
}

/** Single dialogs of a bridge can stand among the viewer's chats. */
export function useBridgeDialogPins(bridgeId: string): BridgeDialogPins {
  const teamId = useActiveWorkspaceId() ?? "";
  const listed = useTeamOverview(teamId).data?.bridgeThreads;
  const { mutateAsync: link } = useLinkBridgeDialog();
  const { mutate: remove } = useRemoveBridgeDialogFromList(teamId);
  const { mutate: keep, isPending: isKeeping } = useTeamMutation({
    async run({ teamId }, dialogId: string) {
      const { threadId } = await link({ bridgeId, dialogId });
      await pinSidebarItem(teamId, { itemType: "BRIDGE_THREAD", itemId: threadId, bridgeId });
    },
    apply: ({ client, teamId }) => teamOverviewCache.refetchSoon(client, { teamId }),
    onSuccess: () => appToast.success(translate("Диалог закреплён в списке чатов")),
    onError: (error) =>
      appToast.error(noLineText(error) ?? translate("Не удалось закрепить диалог в списке чатов")),
  });
  return {
    isSupported: listed !== undefined,
    findKept: (dialogId) =>
      listed?.find((thread) => thread.bridgeId === bridgeId && thread.externalThreadId === dialogId),
    keep,
    isKeeping,
    remove,
  };
}
