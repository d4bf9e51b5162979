/*
 * Draws one personal chat with its header, messages, composer, call areas, details panel and
 * dialogs. The thread's details, place, permissions and people come from the data provider above,
 * while the block status of the other person decides whether the chat can be written to.
 * Permissions are narrowed here and handed down through a provider, so the widgets below see the
 * result. Actions go down as callbacks of the thread root: copying the link, asking for deletion,
 * forwarding and opening a message's history.
 */
import { useMemo, useState } from "react";
import { PERSONAL_SPACE, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import BlockedChatBanner from "@/features/block-user/BlockedChatBanner";
import { useUserBlockStatus } from "@/features/block-user/useUserBlockStatus";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { useThreadData, useThreadStore } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { GroupFromChatDialog } from "@/features/personal-conversation/GroupFromChatDialog";
import { MessageHistoryDialog } from "@/features/personal-conversation/MessageHistoryDialog";
import { PersonalChatBell } from "@/features/personal-conversation/PersonalChatBell";
import { usePersonalDeleteRequestStore } from "@/features/personal-conversation/requestStores";
import { usePersonalTyping } from "@/features/personal-conversation/usePersonalTyping";
import { ChatNotLoaded } from "@/pages/chats/ChatNotLoaded";
import { chatPeerUserId } from "@/pages/chats/chatPermissions";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { meChatPath } from "@/shared/lib/routes/paths";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { ChatHeader } from "@/widgets/chat-header/ChatHeader";
import { useComposer } from "@/widgets/composer/useComposer";
import { PersonalChatAvatar } from "@/widgets/personal-chat-list/PersonalChatAvatar";
import { Thread } from "@/widgets/thread/Thread";
import { DETAILS_BUTTON_CLASS } from "@/widgets/thread-details/detailsStyles";
import { ThreadDetailsPanel } from "@/widgets/thread-details/ThreadDetailsPanel";

/**
 * The dynamic import lets the menu's code load apart from this module.
 */
const ChatActionsMenu = lazyAfterStart(() => import("@/widgets/thread/ChatActionsMenu"));

/**
 * Laid over the chat's own permissions while it is frozen. A permission that isn't named here
 * keeps its own value, so a new one that must stop with the block has to be added.
 */
const FROZEN = {
  canSendMessages: false,
  canCall: false,
  canEditParticipants: false,
  canEditDocuments: false,
};
/**
 * One shared array, so that a chat whose people aren't loaded gets the same reference on each
 * render.
 */
const NOBODY: never[] = [];
/**
 * Built once, outside of the component: the surface provider gets the same object from render to
 * render.
 */
const PERSONAL_CHAT = { ...CHAT_SURFACE, canHaveDocuments: true };
const PERSONAL_MOBILE = { ...MOBILE_SURFACE, canHaveDocuments: true };

/**
 * Depends on nothing in the component, so a single element serves all renders.
 */
const DETAILS_MENU = (
  <>
    <PersonalChatBell triggerClassName={DETAILS_BUTTON_CLASS} />
    <ChatActionsMenu triggerClassName={DETAILS_BUTTON_CLASS} />
  </>
);

/** A message of a personal chat goes nowhere else: forwarded, it stands at the end of the same chat. */
function useForwardHere(): (messageId: string) => void {
  // Takes the store and not a selected part of it: the list is read with getState() when a message
  // is forwarded, as it stands at that moment.
  const thread = useThreadStore();
  const { setShouldScrollToBottom } = useComposer().actions;
  return useStableCallback((messageId: string) => {
    const { messages, act } = thread.getState();
    const message = messages.list.find(({ id }) => id === messageId);
    // Only a message in the loaded list can be forwarded, because its text and author are copied
    // from there. For another id nothing is sent and nothing scrolls.
    if (!message) return;
    setShouldScrollToBottom(true);
    const { text, authorName } = message;
    // The message's row says what went wrong.
    act.sendMessage({ text: " ", forwarded: { id: messageId, authorName, text } }).catch(() => {});
  });
}

/** The personal chat that the provider above loads, or why it can't be shown. */
export function PersonalChatPane({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const { details, error } = useThreadData(({ about }) => about);
  const { teamId, resource, threadId } = useThreadData(({ place }) => place);
  const own = useThreadData(({ permissions }) => permissions);
  const people = useThreadData(({ people }) => people?.participants) ?? NOBODY;
  const chatId = personalChatIdOf(threadId);
  const currentUserId = useViewerIn(PERSONAL_SPACE);
  const typing = usePersonalTyping();
  const forward = useForwardHere();
  const isMobile = useIsMobileLayout();
  // Details may still be null here. The hooks can't wait for them, as they have to run in the same
  // order on each render, ahead of the early returns below.
  const { isBlocked, isFrozen, canonicalUserId } = useUserBlockStatus(chatPeerUserId(details, currentUserId));
  // The frozen values are spread last and so win: own canCall true becomes false, while a
  // permission outside of FROZEN passes unchanged. The memo keeps the object's identity until
  // either input changes.
  const permissions = useMemo(() => (isFrozen ? { ...own, ...FROZEN } : own), [own, isFrozen]);
  // The message whose history is open; null keeps the dialog unmounted.
  const [messageId, setMessageId] = useState<string | null>(null);
  const copyLink = useStableCallback(async () => {
    await copyWithToast(
      getPublicOrigin() + meChatPath(chatId),
      t("Ссылка скопирована"),
      t("Не удалось скопировать ссылку"),
    );
  });
  // Deletes nothing by itself: it only puts a request with the chat's id into the store.
  const requestDeletion = useStableCallback(() =>
    usePersonalDeleteRequestStore.getState().request({ chatId }),
  );

  const header = { teamId, resource, currentUserId, onClose, showBackButton: isMobile };
  // Checked before the missing details, or a reader who lost access would be told to try again
  // later.
  if (isAccessLostError(error)) return <ChatNotFound onBack={onClose} />;
  if (!details) {
    return (
      <ChatNotLoaded
        header={<ChatHeader {...header} chat={null} />}
        showBackButton={isMobile}
        failure={t("Попробуйте ещё раз чуть позже.")}
        onClose={onClose}
      />
    );
  }
  // The service lists notes among the chats of two.
  const isAlone = details.users.every(({ id }) => id === currentUserId);
  // With the viewer as the only user, isAlone is true and the header gets a copy of the details
  // with peer null; with a second user it gets the details as they are. An empty list of users
  // counts as alone too, since every() is true of it.
  return (
    <ThreadPermissionsProvider permissions={permissions}>
      <ThreadSurfaceProvider value={isMobile ? PERSONAL_MOBILE : PERSONAL_CHAT}>
        <Thread.Root
          onClose={onClose}
          typing={typing}
          onCopyLink={copyLink}
          onDeleteThread={requestDeletion}
          onForward={forward}
          onShowMessageHistory={setMessageId}
        >
          <Thread.MainColumn>
            <Thread.ConversationCallBar />
            <ChatHeader
              {...header}
              chat={isAlone ? { ...details, peer: null } : details}
              onOpenDetails={toggleThreadDetails}
              groupAvatar={
                <PersonalChatAvatar people={people.filter(({ id }) => id !== currentUserId)} size="md" />
              }
              callSlot={<Thread.ThreadCallBubble />}
            />
            <Thread.MediaPlayerBar />
            <Thread.PinnedBanner />
            <Thread.Messages />
            {isFrozen ? (
              <BlockedChatBanner peerUserId={canonicalUserId} isBlocked={isBlocked} />
            ) : (
              <Thread.Composer />
            )}
          </Thread.MainColumn>
          <Thread.CallColumn />
          <ThreadDetailsPanel menu={DETAILS_MENU} />
          <GroupFromChatDialog />
          {messageId && (
            <MessageHistoryDialog chatId={chatId} messageId={messageId} onClose={() => setMessageId(null)} />
          )}
        </Thread.Root>
      </ThreadSurfaceProvider>
    </ThreadPermissionsProvider>
  );
}
