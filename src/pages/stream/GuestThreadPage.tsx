import { GUEST_THREAD_PERMISSIONS } from "@/entities/threads/permissions";
import { useGuestThreadLeaveRequestStore } from "@/features/chat-lifecycle/farewellRequests";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { useThreadData } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useCopyThreadLink } from "@/features/conversation/useCopyThreadLink";
import type { WindowSurface } from "@/features/detached-windows/openers";
import { UnloadedChat } from "@/pages/chats/UnloadedChat";
import { useFoundHere } from "@/pages/chats/useFoundHere";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { homePath } from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import { ChatHeader } from "@/widgets/chat-header/ChatHeader";
import { findOpenSidebarRow } from "@/widgets/lists/findThreadRow";
import { SearchInChat } from "@/widgets/search-panel/SearchInChat";
import { Thread } from "@/widgets/thread/Thread";
import { ThreadAccessGate } from "@/widgets/thread/ThreadAccessGate";
import { StreamThreadBody } from "./StreamThreadBody";

interface GuestThreadPageProps {
  teamId: string;
  streamId: string;
  threadId: string;
}

/** The one chat of a stream that somebody from outside was let into. */
export function GuestThreadPage(props: GuestThreadPageProps) {
  return (
    <ThreadPermissionsProvider permissions={GUEST_THREAD_PERMISSIONS}>
      <ThreadDataProvider {...props}>
        <GuestThread {...props} />
      </ThreadDataProvider>
    </ThreadPermissionsProvider>
  );
}

function GuestThread({ teamId, streamId, threadId }: GuestThreadPageProps) {
  const { t } = useI18n();
  const returnTo = useReturnTo();
  const isMobile = useIsMobileLayout();
  const details = useThreadData(({ about }) => about.details);
  const onCopyLink = useCopyThreadLink({ teamId, streamId, threadId });
  const onClose = useStableCallback(() => {
    // The chat takes the focus away with it.
    findOpenSidebarRow()?.focus({ preventScroll: true });
    markViewTransitionNavigation();
    returnTo(homePath(), { viewTransition: true });
  });

  useFoundHere(details != null);

  const surface: WindowSurface = { kind: "thread", id: threadId, streamId };
  const header = { teamId, currentUserId: null, onClose, showBackButton: isMobile, surface };
  if (!details) {
    return (
      <UnloadedChat chatId={threadId} header={header} failure={t("Сервер не ответил. Попробуйте ещё раз.")} />
    );
  }
  return (
    <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : CHAT_SURFACE}>
      <ThreadAccessGate onBack={onClose}>
        <Thread.Root
          onClose={onClose}
          onCopyLink={onCopyLink}
          canManageThread={false}
          canDeleteThread={false}
          onLeaveChat={() =>
            useGuestThreadLeaveRequestStore
              .getState()
              .request({ teamId, streamId, threadId, title: details.title })
          }
        >
          <StreamThreadBody
            header={
              <ChatHeader
                {...header}
                chat={details}
                resource="thread"
                onOpenDetails={toggleThreadDetails}
                searchSlot={<SearchInChat threadId={threadId} kind="thread" title={details.title} />}
                callSlot={<Thread.ThreadCallBubble />}
              />
            }
          />
        </Thread.Root>
      </ThreadAccessGate>
    </ThreadSurfaceProvider>
  );
}
