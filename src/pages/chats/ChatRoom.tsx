import { memo } from "react";
import { AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { homePath } from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import type { MemberId } from "@/shared/lib/wire/ids";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { findOpenSidebarRow } from "@/widgets/lists/findThreadRow";
import { ChatRoomBody } from "./ChatRoomBody";
import { useChatAttachmentSource } from "./useChatAttachmentSource";
import { useChatPreviewSeed } from "./useChatPreviewSeed";
import { useChatReadSync } from "./useChatReadSync";
import { useRoomEntrance } from "./useRoomEntrance";

interface ChatRoomProps {
  teamId: string;
  chatId: string;
  /** The viewer among the members of the workspace. */
  currentUserId: MemberId | null;
}

/** One chat of the workspace, with the lists that show it kept in step. */
export const ChatRoom = memo(function ChatRoom({ teamId, chatId, currentUserId }: ChatRoomProps) {
  const returnTo = useReturnTo();
  const showBackButton = useIsMobileLayout();
  const onClose = useStableCallback(() => {
    // The chat takes the focus away with it.
    findOpenSidebarRow()?.focus({ preventScroll: true });
    markViewTransitionNavigation();
    returnTo(homePath(), { viewTransition: true });
  });

  useChatReadSync({ teamId, chatId });
  useChatPreviewSeed(teamId, chatId);
  const attachmentSource = useChatAttachmentSource(teamId, chatId);
  const { isReady, hasPlaceholder } = useRoomEntrance();

  // What the room shows is on its way while the views still slide.
  return (
    <AttachmentSourceProvider value={attachmentSource}>
      <ThreadDataProvider teamId={teamId} threadId={chatId} resource={chatResourceKind()}>
        <div className="relative h-full">
          {isReady && (
            <ChatRoomBody
              teamId={teamId}
              chatId={chatId}
              currentUserId={currentUserId}
              onClose={onClose}
              showBackButton={showBackButton}
            />
          )}
          {hasPlaceholder && (
            <div
              className={mergeClassNames(
                "absolute inset-0 transition-opacity duration-panel motion-reduce:transition-none",
                isReady && "pointer-events-none opacity-0",
              )}
            >
              <ChatPaneSkeleton showBackButton={showBackButton} />
            </div>
          )}
        </div>
      </ThreadDataProvider>
    </AttachmentSourceProvider>
  );
});
