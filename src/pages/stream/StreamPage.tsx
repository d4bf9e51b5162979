import { lazy, Suspense } from "react";
import { Navigate, useParams } from "react-router";
import { useGuestStreamId, useStreamAccess } from "@/entities/streams/access";
import { useStreamBoardView } from "@/entities/streams/boardPreferences";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useIsOnline } from "@/shared/lib/platform/useIsOnline";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { KanbanSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { StreamPageSkeleton } from "@/widgets/stream-header/StreamPageSkeleton";
import { GuestThreadPage } from "./GuestThreadPage";
import { StreamChatPage } from "./StreamChatPage";
import { StreamNoAccess } from "./StreamNoAccess";
import { StreamTablePage } from "./StreamTablePage";

const StreamBoardPage = lazy(loadAfterStart(() => import("./StreamBoardPage")).load);

/** A stream, or the one chat of it that the viewer was let into. */
export default function StreamPage() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const params = useParams();
  const streamId = normalizeWireId(params.streamId);
  const threadId = normalizeWireId(params.threadId);
  const access = useStreamAccess(teamId, streamId);
  const { view } = useStreamBoardView(teamId, streamId);
  // Columns need a wide screen; on phones the statuses narrow the cards.
  const shownView = useIsMobileLayout() ? "table" : view;
  const isOnline = useIsOnline();
  const guestStreamId = useGuestStreamId(teamId, threadId);

  if (!teamId || !streamId) return null;
  if (access.isAccessLoading) {
    return isOnline ? (
      <StreamPageSkeleton hasOpenChat={threadId !== null} />
    ) : (
      <OfflineNotice className="h-full" />
    );
  }
  if (threadId && guestStreamId === streamId) {
    return <GuestThreadPage key={threadId} {...{ teamId, streamId, threadId }} />;
  }
  if (access.canViewStream) {
    const page = { teamId, streamId, threadId, access };
    if (shownView === "table") return <StreamTablePage key={streamId} {...page} />;
    if (shownView === "description") return <StreamChatPage key={streamId} {...page} />;
    return (
      <Suspense fallback={<StreamBoardSkeleton />}>
        <StreamBoardPage key={streamId} {...page} />
      </Suspense>
    );
  }
  if (access.isOverviewError) {
    return (
      <LoadErrorState
        className="min-h-[60vh]"
        title={t("Не удалось загрузить данные")}
        description={t("Проверьте соединение и попробуйте ещё раз")}
        onRetry={access.refetchOverview}
      />
    );
  }
  if (!threadId || !guestStreamId) return <StreamNoAccess teamId={teamId} hasOpenChat={threadId !== null} />;
  return <Navigate replace to={streamChatPath(teamId, guestStreamId, threadId)} />;
}

const StreamBoardSkeleton = () => (
  <div className="flex h-full flex-col pt-header">
    <KanbanSkeleton />
  </div>
);
