import { useNavigate, useParams } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath, streamPath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { StreamSettingsForm } from "@/widgets/stream-settings/StreamSettingsForm";
import { useHasUnsavedSettings } from "@/widgets/stream-settings/useStreamSettingsEdit";
import { StreamChatList } from "./StreamChatList";
import { StreamNoAccess } from "./StreamNoAccess";
import { useShownChats } from "./useShownChats";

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
  const access = useStreamAccess(teamId, streamId);
  // `useShownChats` also hears what others change, which must not be taken back by the next save.
  const chats = useShownChats({
    teamId,
    streamId,
    access,
    openThreadId: null,
    sort: { field: "last_message_date", type: "DESC" },
  });
  const isUnsaved = useHasUnsavedSettings(teamId, streamId);
  const isHidden = !access.isAccessLoading && !access.isOverviewError && !access.canViewStream;
  // What was changed there stays in view, whatever became of the stream.
  if ((isHidden || chats.isClosed) && !isUnsaved) {
    return <StreamNoAccess teamId={teamId} streamId={streamId} threadId={null} />;
  }
  return (
    <div className="@container flex h-full flex-col">
      {isMobile ? (
        <MobilePageHeader title={t("Настройки команды")} backTo={streamPath(streamId)} />
      ) : (
        <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={() => void navigate(homePath())} />
      )}
      <div className="flex min-h-0 flex-1">
        {/* Only where the form keeps the room for its index. */}
        {!chats.isClosed && (
          <section
            aria-label={t("Чаты команды")}
            className="w-[calc(var(--workspace-column-width)+12px)] shrink-0 pr-3 pb-3 @max-[1280px]:hidden"
          >
            <StreamChatList chats={chats} />
          </section>
        )}
        <div className="min-w-0 flex-1 scroll-pb-28 overflow-y-auto px-3 pt-1 [scrollbar-gutter:stable]">
          <StreamSettingsForm teamId={teamId} streamId={streamId} />
        </div>
      </div>
    </div>
  );
}
