import { Plug } from "lucide-react";
import { useEffect } from "react";
import { useParams } from "react-router";
import { useBridge, useBridgeDialogs, useTeamBridgeList } from "@/entities/bridges/queries";
import { useBridgePanelStore } from "@/entities/bridges/stores";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { bridgePath, readBridgeRouteParam } from "@/shared/lib/routes/paths";
import { useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ThreadPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { useBridgeWindowControls } from "@/widgets/bridge-header/useBridgeWindowControls";
import { BridgeDialogList } from "@/widgets/bridge-list/BridgeDialogList";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { BridgeDialogPane } from "./BridgeDialogPane";

const BridgeAttributesPanel = lazyAfterStart(() => import("@/widgets/bridge-details/BridgeAttributesPanel"));

/** The dialogs of a bridge, or one of them, and beside them what there is to know about the bridge. */
export default function BridgePage() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const returnTo = useReturnTo();
  const params = useParams();
  const bridgeId = readBridgeRouteParam(params.bridgeId ?? "").toLowerCase();
  const dialogId = params.dialogId && readBridgeRouteParam(params.dialogId);
  const overview = useTeamOverview(useActiveWorkspaceId());
  const bridges = useTeamBridgeList();
  const isListed = bridges.some(({ id }) => id === bridgeId);
  const bridge = useBridge(bridgeId);
  const dialogs = useBridgeDialogs(bridgeId);
  const { onClose } = useBridgeWindowControls(bridgeId);
  useAttributesOf(bridgeId);

  if (!isListed && !bridge.data) {
    return overview.isLoading || bridge.isLoading ? (
      <ThreadPaneSkeleton isDialog={Boolean(dialogId)} />
    ) : (
      <div className="flex h-full flex-col">
        <ChatPaneHeader showBackButton={isMobile} onBack={onClose} onClose={onClose} />
        <EmptyState
          icon={Plug}
          title={t("Мост не найден")}
          description={t("Возможно, его удалили — обновите список.")}
        />
      </div>
    );
  }
  const isSettled = dialogs.isSuccess || dialogs.isError;
  const dialog = dialogs.data?.find(({ id }) => id === dialogId) ?? (isSettled ? null : undefined);
  return (
    <div className="@container relative flex h-full min-w-0">
      {dialogId ? (
        <BridgeDialogPane
          key={`${bridgeId}:${dialogId}`}
          bridgeId={bridgeId}
          dialogId={dialogId}
          dialog={dialog}
          isCounted={dialogs.dataUpdatedAt >= performance.timeOrigin}
          onBack={() => returnTo(bridgePath(bridgeId))}
        />
      ) : (
        <BridgeDialogList key={bridgeId} bridgeId={bridgeId} />
      )}
      <BridgeAttributesPanel dialog={dialog ? { id: dialog.id, title: dialog.title } : null} />
    </div>
  );
}

/** The attributes are those of the bridge on screen, and go with it. */
function useAttributesOf(bridgeId: string): void {
  const { open, close } = useBridgePanelStore.getState();
  useEffect(() => {
    if (useBridgePanelStore.getState().bridgeId !== null) open(bridgeId);
  }, [open, bridgeId]);
  useEffect(() => close, [close]);
}
