import { memo } from "react";
import { useNavigate } from "react-router";
import { AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { homePath } from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatRoomBody } from "./ChatRoomBody";
import { useChatAttachmentSource } from "./chatResource";
import { useChatMessagesRealtime } from "./useChatMessagesRealtime";
import { useChatPreviewSeed } from "./useChatPreviewSeed";
import { useChatReadSync } from "./useChatReadSync";
import { useRoomEntrance } from "./useRoomEntrance";

interface ChatRoomProps {
  teamId: string;
  chatId: string;
  /** The viewer among the members of the workspace. */
  currentUserId: string | null;
}

/** One chat of the workspace, with the lists that show it kept in step. */
export const ChatRoom = memo(function ChatRoom({ teamId, chatId, currentUserId }: ChatRoomProps) {
  const navigate = useNavigate();
  const showBackButton = useIsMobileLayout();
  const onClose = useStableCallback(() => {
    markViewTransitionNavigation();
    void navigate(homePath(teamId), { viewTransition: true });
  });

  useChatMessagesRealtime({ teamId, chatId, currentUserId });
  useChatReadSync({ teamId, chatId });
  useChatPreviewSeed(teamId, chatId);
  const attachmentSource = useChatAttachmentSource(teamId, chatId);
  const { isReady, fadesIn } = useRoomEntrance();

  // What the room shows is on its way while the views still slide.
  return (
    <AttachmentSourceProvider value={attachmentSource}>
      <ThreadDataProvider teamId={teamId} threadId={chatId} resource={chatResourceKind()}>
        {isReady ? (
          <div
            className={
              fadesIn
                ? "h-full transition-opacity duration-panel motion-safe:starting:opacity-0 motion-reduce:transition-none"
                : "h-full"
            }
          >
            <ChatRoomBody
              teamId={teamId}
              chatId={chatId}
              currentUserId={currentUserId}
              onClose={onClose}
              showBackButton={showBackButton}
            />
          </div>
        ) : (
          <ChatPaneSkeleton showBackButton={showBackButton} />
        )}
      </ThreadDataProvider>
    </AttachmentSourceProvider>
  );
});
