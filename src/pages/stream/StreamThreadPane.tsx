import { memo, useMemo } from "react";
import type { StreamAccess } from "@/entities/streams/access";
import { useStreamThreadActions } from "@/entities/streams/threadActions";
import { toThreadUiPermissions } from "@/entities/threads/permissions";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useCopyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { useRelationThreadOpeners } from "@/features/relations/useRelationThreadOpeners";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";
import { Thread } from "@/widgets/thread/Thread";
import { ThreadAccessGate } from "@/widgets/thread/ThreadAccessGate";
import { ThreadHeader } from "@/widgets/thread/ThreadHeader";

interface StreamThreadPaneProps {
  teamId: string;
  streamId: string;
  threadId: string;
  access: StreamAccess;
  onClose: () => void;
  onDeleteThread?: (threadId: string) => void;
}

const MOBILE_SURFACE = { surface: "mobile" } as const;
const CHAT_SURFACE = { surface: "chat" } as const;

/** A chat of a stream, with what its members can do to it. */
export const StreamThreadPane = memo(function StreamThreadPane({
  teamId,
  streamId,
  threadId,
  access,
  onClose,
  onDeleteThread,
}: StreamThreadPaneProps) {
  const isMobile = useIsMobileLayout();
  const isAdmin = access.isTeamAdmin || access.isStreamAdmin;
  const permissions = useMemo(() => toThreadUiPermissions(access), [access]);
  const actions = useStreamThreadActions({ teamId, streamId });
  const onCopyLink = useCopyThreadLink({ teamId, streamId, threadId });
  const relationOpeners = useRelationThreadOpeners({ teamId, fallbackStreamId: streamId });
  const isMaximized = usePanelMaximizeStore(({ isThreadMaximized }) => isThreadMaximized);
  const toggleMaximize = () =>
    sidebarModeTransition(() => usePanelMaximizeStore.getState().setThreadMaximized(!isMaximized));

  return (
    <ThreadPermissionsProvider permissions={permissions}>
      <ThreadDataProvider teamId={teamId} threadId={threadId} streamId={streamId}>
        <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : CHAT_SURFACE}>
          <ThreadAccessGate>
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
                      await actions.moveThread(threadId, targetId, statusId);
                      onClose();
                    }
                  : undefined
              }
              {...relationOpeners}
            >
              <Thread.MainColumn>
                <Thread.ConversationCallBar />
                <ThreadHeader />
                <Thread.MediaPlayerBar />
                <Thread.PinnedBanner />
                <Thread.Messages />
                <Thread.Composer />
              </Thread.MainColumn>
              <Thread.Sidebar />
              <Thread.Modals />
            </Thread.Root>
          </ThreadAccessGate>
        </ThreadSurfaceProvider>
      </ThreadDataProvider>
    </ThreadPermissionsProvider>
  );
});
