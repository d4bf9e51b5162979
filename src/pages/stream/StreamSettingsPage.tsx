import { useNavigate, useParams } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath, streamPath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { StreamSettingsForm } from "@/widgets/stream-settings/StreamSettingsForm";
import { useStreamEvents } from "./useStreamEvents";

export default function StreamSettingsPage() {
  const teamId = useActiveWorkspaceId();
  const streamId = normalizeWireId(useParams().streamId);
  if (!teamId || !streamId) return null;
  return <StreamSettings key={`${teamId} ${streamId}`} teamId={teamId} streamId={streamId} />;
}

function StreamSettings({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  // What others change must not be taken back by the next save.
  useStreamEvents({
    ...{ teamId, streamId, view: "chats", openThreadId: null },
    canPatch: () => false,
    onThreadRemoved: () => {},
  });
  return (
    <div className="@container flex h-full flex-col">
      {isMobile ? (
        <MobilePageHeader title={t("Настройки команды")} backTo={streamPath(teamId, streamId)} />
      ) : (
        <StreamPanelHeader
          teamId={teamId}
          streamId={streamId}
          onClose={() => void navigate(homePath(teamId))}
        />
      )}
      <div className="min-h-0 flex-1 overflow-y-auto px-3 pt-1 [scrollbar-gutter:stable]">
        <StreamSettingsForm teamId={teamId} streamId={streamId} />
      </div>
    </div>
  );
}
