import { useQueryClient } from "@tanstack/react-query";
import { MessagesSquare, TriangleAlert } from "lucide-react";
import { Activity } from "react";
import { Navigate, useNavigate } from "react-router";
import type { StreamAccess } from "@/entities/streams/access";
import { useStreamChats } from "@/entities/streams/streamChats";
import { deleteThreadWithUndo } from "@/features/chat-lifecycle/deleteThreadWithUndo";
import { dropThreadFromStream, noticeMovedDraft } from "@/features/thread-fields/threadLeftStream";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { homePath, streamChatPath, streamPath } from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BOARD_PANEL_CLASS } from "@/shared/ui/panes/paneStyles";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { MobileStreamHeader } from "@/widgets/stream-header/MobileStreamHeader";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { StreamChatList } from "./StreamChatList";
import { StreamThreadPane } from "./StreamThreadPane";
import { useStreamEvents } from "./useStreamEvents";

interface StreamChatPageProps {
  teamId: string;
  streamId: string;
  threadId: string | null;
  access: StreamAccess;
}

/** The chats of a stream with the open one beside them; on phones one after the other. */
export function StreamChatPage({ teamId, streamId, threadId, access }: StreamChatPageProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const isThreadMaximized = usePanelMaximizeStore((state) => state.isThreadMaximized);
  const chats = useStreamChats({ teamId, streamId });

  const leaveStream = () => {
    markViewTransitionNavigation();
    void navigate(homePath(teamId), { viewTransition: true });
  };
  const openThread = useStableCallback((id: string) => void navigate(streamChatPath(teamId, streamId, id)));
  const closeThread = useStableCallback(() => void navigate(streamPath(teamId, streamId)));

  const deleteThread = useStableCallback((id: string) => {
    const isOpen = wireIdsEqual(id, threadId);
    if (isOpen) closeThread();
    deleteThreadWithUndo(
      client,
      { teamId, streamId },
      {
        id,
        title: chats.data?.threads.find((thread) => wireIdsEqual(thread.id, id))?.title,
        onUndo: () => isOpen && openThread(id),
      },
    );
  });
  const onDeleteThread = access.isTeamAdmin || access.isStreamAdmin ? deleteThread : undefined;

  useStreamEvents({
    teamId,
    streamId,
    openThreadId: threadId,
    isListed: (id) => Boolean(chats.data?.threads.some((thread) => wireIdsEqual(thread.id, id))),
    onThreadRemoved(removedId) {
      const stream = { teamId, streamId };
      const [nextStreamId] = dropThreadFromStream(client, stream, removedId);
      if (!wireIdsEqual(removedId, threadId)) return;
      noticeMovedDraft(client, stream, removedId, nextStreamId);
      if (nextStreamId) void navigate(streamChatPath(teamId, nextStreamId, removedId), { replace: true });
    },
  });

  // Administrators may see every stream, so that only its chats tell that there is none.
  if (extractErrorCode(chats.error) === "STREAM_NOT_FOUND") return <Navigate replace to={homePath(teamId)} />;

  const list = (
    <StreamChatList
      {...{ teamId, streamId, chats, onDeleteThread }}
      openThreadId={threadId}
      onOpenThread={openThread}
    />
  );
  const pane = threadId && (
    <CapturingErrorBoundary key={threadId} fallback={<BrokenThread onClose={closeThread} />}>
      {chats.isLoading ? (
        <ThreadDrawerSkeleton showBackButton={isMobile} />
      ) : (
        <StreamThreadPane {...{ teamId, streamId, threadId, access, onDeleteThread }} onClose={closeThread} />
      )}
    </CapturingErrorBoundary>
  );

  if (isMobile) {
    return (
      <>
        {/* Hidden, it keeps its place for the way back. */}
        <Activity mode={threadId ? "hidden" : "visible"}>
          <div className="flex h-full flex-col">
            <MobileStreamHeader teamId={teamId} streamId={streamId} onBack={leaveStream} />
            <div className="flex min-h-0 flex-1 flex-col rounded-t-2xl bg-card">{list}</div>
          </div>
        </Activity>
        {pane}
      </>
    );
  }
  // Where there is no room for both, the open chat has it all.
  const besideChat = threadId && (isThreadMaximized ? "hidden" : "@max-2xl:hidden");
  return (
    <div className="@container flex h-full flex-col">
      <div className={besideChat || undefined}>
        <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={leaveStream} />
      </div>
      <div className="flex min-h-0 flex-1">
        <section
          aria-label={t("Чаты команды")}
          className={mergeClassNames(
            "w-[calc(var(--workspace-column-width)+12px)] shrink-0 pt-2 pr-3 pb-3",
            besideChat || "@max-2xl:w-full",
          )}
        >
          <div className={mergeClassNames(BOARD_PANEL_CLASS, "h-full")}>{list}</div>
        </section>
        <div className="flex min-w-0 flex-1">
          {pane}
          {!pane && Boolean(chats.data?.threads.length) && (
            <EmptyState
              icon={MessagesSquare}
              title={t("Выберите чат")}
              description={t("Откройте чат в списке слева.")}
              className="@max-2xl:hidden"
            />
          )}
        </div>
      </div>
    </div>
  );
}

function BrokenThread({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  return (
    <div role="alert" className="flex h-full flex-1">
      <EmptyState
        icon={TriangleAlert}
        title={t("Не удалось открыть чат")}
        description={t("Попробуйте закрыть его и открыть заново.")}
        action={
          <div className="flex gap-2">
            <Button variant="outline" onClick={onClose}>
              {t("Закрыть чат")}
            </Button>
            <Button variant="ghost" onClick={() => location.reload()}>
              {t("Перезагрузить")}
            </Button>
          </div>
        }
      />
    </div>
  );
}
