import { Bell, Lock } from "lucide-react";
import { useMemo } from "react";
import { useStreamAccess } from "@/entities/streams/access";
import { isChatThread, isSystemChat } from "@/entities/threads/kinds";
import { useUserBlockStatus } from "@/features/block-user/useUserBlockStatus";
import { useChatLifecycle } from "@/features/chat-lifecycle/useChatLifecycle";
import { useChatRoleContext } from "@/features/conversation/roleContext";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { useThreadData } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { copyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { useLostDraftOffer } from "@/features/conversation/useLostThread";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { drawnAfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { MemberId } from "@/shared/lib/wire/ids";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { ChatHeader } from "@/widgets/chat-header/ChatHeader";
import { chatTitle } from "@/widgets/chat-header/chatHeaderModel";
import { SearchInChat } from "@/widgets/search-panel/SearchInChat";
import { Thread } from "@/widgets/thread/Thread";
import { chatPeerUserId, chatPermissions } from "./chatPermissions";
import { UnloadedChat } from "./UnloadedChat";
import { useChatWindowControls } from "./useChatWindowControls";
import { useFoundHere } from "./useFoundHere";

const BlockedChatBanner = lazyAfterStart(() => import("@/features/block-user/BlockedChatBanner"));
const SystemStreamBell = drawnAfterStart(() => import("./SystemStreamBell"));

interface ChatRoomBodyProps {
  teamId: string;
  chatId: string;
  currentUserId: MemberId | null;
  onClose: () => void;
  showBackButton: boolean;
}

/** The chat that the provider above loads, or why it can't be shown. */
export function ChatRoomBody({ teamId, chatId, currentUserId, onClose, showBackButton }: ChatRoomBodyProps) {
  const { t } = useI18n();
  const { details, error, resource } = useThreadData(({ about }) => about);
  const { isAdmin, hasRoles, canEditChat } = useChatRoleContext().caps;
  const { isTeamAdmin } = useStreamAccess(teamId, null);
  const { isBlocked, isFrozen, canonicalUserId } = useUserBlockStatus(chatPeerUserId(details, currentUserId));
  const permissions = useMemo(
    () => chatPermissions(details, isFrozen, isAdmin),
    [details, isFrozen, isAdmin],
  );
  const windowControls = useChatWindowControls(chatId, !showBackButton);
  const { callbacks, dialogs } = useChatLifecycle({ teamId, chatId, onClose });
  const copyLink = useStableCallback(() => copyThreadLink(teamId, null, chatId));

  useFoundHere(details != null);
  useLostDraftOffer();

  const header = { teamId, currentUserId, onClose, showBackButton, ...windowControls };
  if (!details) {
    return (
      <UnloadedChat
        chatId={chatId}
        header={header}
        failure={t("Сервер чата не ответил. Попробуйте ещё раз.")}
      />
    );
  }
  // Saved details outlast a refetch that fails, but not the answer that the chat is gone.
  if (!isChatThread(details) || isAccessLostError(error)) {
    return (
      <div className="flex h-full flex-col">
        <ChatNotFound onBack={onClose} />
      </div>
    );
  }

  const title = chatTitle(details, currentUserId);
  const isSystem = isSystemChat(details);
  const canManage = hasRoles ? canEditChat : isTeamAdmin || resource === "chat";
  return (
    <ThreadPermissionsProvider permissions={permissions}>
      <ThreadSurfaceProvider value={showBackButton ? MOBILE_SURFACE : CHAT_SURFACE}>
        <Thread.Root
          onClose={onClose}
          onCopyLink={copyLink}
          canManageThread={!isSystem && canManage}
          {...callbacks}
        >
          <Thread.MainColumn>
            <Thread.ConversationCallBar />
            <ChatHeader
              {...header}
              chat={details}
              resource={resource}
              onOpenDetails={toggleThreadDetails}
              searchSlot={!isSystem && <SearchInChat threadId={chatId} kind="chat" title={title} />}
              actions={<SystemStreamBell teamId={teamId} />}
              callSlot={!isSystem && <Thread.ThreadCallBubble />}
            />
            <Thread.MediaPlayerBar />
            <Thread.PinnedBanner />
            <Thread.Messages
              emptyState={
                isSystem ? (
                  <EmptyState icon={Bell} title={t("Здесь будут уведомления о вашем аккаунте")} />
                ) : undefined
              }
            />
            {isSystem && <SystemChatNotice />}
            {isFrozen && <BlockedChatBanner peerUserId={canonicalUserId} isBlocked={isBlocked} />}
            {!isSystem && !isFrozen && <Thread.Composer />}
          </Thread.MainColumn>
          <Thread.Sidebar />
          {dialogs}
        </Thread.Root>
      </ThreadSurfaceProvider>
    </ThreadPermissionsProvider>
  );
}

function SystemChatNotice() {
  const { t } = useI18n();
  return (
    <p className="flex shrink-0 items-center justify-center gap-1.5 px-4 py-4 text-center text-muted-foreground text-ui">
      <Lock aria-hidden className="size-3.5" />
      {t("Это системный чат — ответить в нём нельзя")}
    </p>
  );
}
