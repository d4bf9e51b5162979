import { memo, type ReactNode, useEffect, useMemo, useState } from "react";
import type { StreamAccess } from "@/entities/streams/access";
import { useStreamThreadActions } from "@/entities/streams/threadActions";
import { toThreadUiPermissions } from "@/entities/threads/permissions";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { useThreadData } from "@/features/conversation/threadData";
import { MOBILE_SURFACE, PANE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useCopyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { ChatNotLoaded } from "@/pages/chats/ChatNotLoaded";
import { UnlessElsewhere } from "@/pages/chats/UnlessElsewhere";
import { useFoundHere } from "@/pages/chats/useFoundHere";
import { threadSwitchBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";
import { HeaderTitleSkeleton } from "@/shared/ui/placeholders/ChatHeaderSkeleton";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { Thread } from "@/widgets/thread/Thread";
import { ThreadAccessGate } from "@/widgets/thread/ThreadAccessGate";
import { ThreadHeader } from "@/widgets/thread/ThreadHeader";
import { StreamThreadBody } from "./StreamThreadBody";
import { type ThreadPlace, useMovedThread } from "./useMovedThread";

interface StreamThreadPaneProps {
  teamId: string;
  streamId: string;
  threadId: string;
  access: StreamAccess;
  onClose: () => void;
  onDeleteThread?: (threadId: string) => void;
}

/** A chat of a stream, with what its members can do to it. */
export const StreamThreadPane = memo(function StreamThreadPane({
  teamId,
  streamId,
  threadId,
  access,
  onClose,
  onDeleteThread,
}: StreamThreadPaneProps) {
  useEffect(
    () => threadSwitchBreadcrumb(`to ${threadId}`, { teamId, threadId, streamId }),
    [teamId, threadId, streamId],
  );
  const isMobile = useIsMobileLayout();
  const isAdmin = access.isTeamAdmin || access.isStreamAdmin;
  const permissions = useMemo(() => toThreadUiPermissions(access), [access]);
  const actions = useStreamThreadActions({ teamId, streamId });
  const onCopyLink = useCopyThreadLink({ teamId, streamId, threadId });
  const [isMovedHere, setMovedHere] = useState(false);
  const isMaximized = usePanelMaximizeStore(({ isThreadMaximized }) => isThreadMaximized);
  const toggleMaximize = () =>
    sidebarModeTransition(() => usePanelMaximizeStore.getState().setThreadMaximized(!isMaximized));

  return (
    <ThreadPermissionsProvider permissions={permissions}>
      <ThreadDataProvider teamId={teamId} threadId={threadId} streamId={streamId}>
        <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : PANE_SURFACE}>
          <OnceLoaded
            place={{ teamId, streamId, threadId }}
            isMovedHere={isMovedHere}
            isMobile={isMobile}
            onClose={onClose}
          >
            <Thread.Root
              onClose={onClose}
              onCopyLink={onCopyLink}
              isMaximized={isMaximized}
              onToggleMaximize={isMobile ? undefined : toggleMaximize}
              onChangeStatus={(id, name) => actions.changeStatus(threadId, id, name)}
              onChangeDeadline={(deadline) => actions.changeDeadline(threadId, deadline)}
              onChangeTitle={(title) => actions.changeTitle(threadId, title)}
              onChangeCustomFields={(fields) => actions.changeCustomFields(threadId, fields)}
              onDeleteThread={onDeleteThread && (() => onDeleteThread(threadId))}
              onMoveThread={
                isAdmin
                  ? async (targetId, statusId) => {
                      setMovedHere(true);
                      try {
                        await actions.moveThread(threadId, targetId, statusId);
                      } catch (error) {
                        setMovedHere(false);
                        throw error;
                      }
                      onClose();
                    }
                  : undefined
              }
            >
              <StreamThreadBody header={<ThreadHeader />} />
            </Thread.Root>
          </OnceLoaded>
        </ThreadSurfaceProvider>
      </ThreadDataProvider>
    </ThreadPermissionsProvider>
  );
});

/** Without its details a conversation has no id on screen: what was typed into it then would belong to none. */
function OnceLoaded({
  place,
  isMovedHere,
  isMobile,
  onClose,
  children,
}: {
  place: ThreadPlace;
  /** By the viewer, whom it leaves behind. */
  isMovedHere: boolean;
  isMobile: boolean;
  onClose: () => void;
  children: ReactNode;
}) {
  const { t } = useI18n();
  const { details, error } = useThreadData(({ about }) => about);
  const isSought = useMovedThread(place, { enabled: !isMovedHere }) || isMovedHere;
  useFoundHere(details != null);
  const placeholder = {
    header: (
      <ChatPaneHeader
        showBackButton={isMobile}
        onBack={onClose}
        onClose={onClose}
        identity={<HeaderTitleSkeleton />}
      />
    ),
    showBackButton: isMobile,
  };
  const skeleton = <ChatPaneSkeleton {...placeholder} />;
  const pane = (
    <ThreadAccessGate onBack={onClose} isSought={isSought}>
      {details ? (
        children
      ) : isSought ? (
        skeleton
      ) : (
        <ChatNotLoaded
          {...placeholder}
          failure={t("Сервер чата не ответил. Попробуйте ещё раз.")}
          onClose={onClose}
        />
      )}
    </ThreadAccessGate>
  );
  const isMissing = !details && !isSought && isAccessLostError(error);
  return isMissing ? <UnlessElsewhere placeholder={skeleton}>{pane}</UnlessElsewhere> : pane;
}
