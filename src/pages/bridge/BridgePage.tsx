import { Plug } from "lucide-react";
import { Link, useNavigate, useParams } from "react-router";
import { useBridge, useBridgeTopics, useTeamBridgeList } from "@/entities/bridges/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { bridgePath, bridgeTopicPath, homePath, readBridgeRouteParam } from "@/shared/lib/routes/paths";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { BridgeDialogPane } from "./BridgeDialogPane";

/** The dialogs of a bridge, or one of them. */
export default function BridgePage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const params = useParams();
  const bridgeId = readBridgeRouteParam(params.bridgeId ?? "");
  const dialogId = params.topicId && readBridgeRouteParam(params.topicId);
  const teamId = useActiveWorkspaceId();
  const listed = useTeamBridgeList().find(({ id }) => id === bridgeId.toLowerCase());
  const { data: bridge } = useBridge(bridgeId);
  const dialogs = useBridgeTopics(bridgeId);
  if (!listed && !bridge) {
    return (
      <EmptyState
        icon={Plug}
        title={t("Мост не найден")}
        description={t("Возможно, его удалили — обновите список.")}
      />
    );
  }
  if (dialogId) {
    const isSettled = dialogs.isSuccess || dialogs.isError;
    const dialog = dialogs.data?.find(({ id }) => id === dialogId) ?? (isSettled ? null : undefined);
    return (
      <BridgeDialogPane
        key={`${bridgeId}:${dialogId}`}
        bridgeId={bridgeId}
        dialogId={dialogId}
        dialog={dialog}
        onBack={() => void navigate(bridgePath(bridgeId))}
      />
    );
  }
  return (
    <div className="flex h-full flex-col">
      <ChatPaneHeader title={listed?.name ?? bridge?.name} onClose={() => void navigate(homePath(teamId))} />
      <nav className="flex flex-col overflow-y-auto p-2">
        {dialogs.data?.map(({ id, title, last }) => (
          <Link key={id} to={bridgeTopicPath(bridgeId, id)} className="rounded-xl px-3 py-2 hover:bg-hover">
            <span className="block truncate font-medium">{title ?? t("Диалог")}</span>
            <span className="block truncate text-muted-foreground">{last?.text}</span>
          </Link>
        ))}
      </nav>
    </div>
  );
}
