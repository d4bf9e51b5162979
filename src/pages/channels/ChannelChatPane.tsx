import { MessageCircle } from "lucide-react";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { Thread } from "@/widgets/thread/Thread";

/** The chat that the provider above loads. */
export function ChannelChatPane({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { name, streamTitle, error } = useThreadData(({ about }) => about);
  const { canSendMessages } = useThreadPermissions();
  if (isAccessLostError(error)) return <ChatNotFound onBack={onClose} />;
  return (
    <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : CHAT_SURFACE}>
      <Thread.Root onClose={onClose}>
        <Thread.MainColumn>
          <Thread.ConversationCallBar />
          {/* The list's edge can be dragged, and needs some room. */}
          <div className="shrink-0 md:*:ps-2">
            <ChatPaneHeader
              title={name}
              subtitle={streamTitle}
              showBackButton={isMobile}
              onBack={onClose}
              onClose={onClose}
              callSlot={<Thread.ThreadCallBubble />}
            />
          </div>
          <Thread.MediaPlayerBar />
          {canSendMessages ? (
            <>
              <Thread.Messages scrollEngine="virtual" />
              <Thread.Composer />
            </>
          ) : (
            <EmptyState icon={MessageCircle} title={t("Нет сообщений")} />
          )}
        </Thread.MainColumn>
      </Thread.Root>
    </ThreadSurfaceProvider>
  );
}
