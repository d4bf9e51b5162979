import { type MentionNameResolver, replaceMentionTokens } from "@/entities/messages/plainText";
import type { ThreadMessage } from "@/entities/messages/records";
import { toMarkdownQuote } from "@/entities/messages/replyQuotes";
import { usePersonIdOf } from "@/entities/team-overview/memberIds";
import { isDirectChat } from "@/entities/team-overview/peers";
import { isSystemChat } from "@/entities/threads/kinds";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useMessageHandlers } from "@/features/conversation/messageHandlers";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import {
  type MessageActs,
  useCan,
  useThreadData,
  useThreadPermissions,
} from "@/features/conversation/threadData";
import type { ThreadSummary } from "@/features/conversation/threadSummary";
import { usePublishRequests } from "@/features/relations/publishRequests";
import { useUserCardActions } from "@/features/user-card/userCardActions";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useComposer } from "@/widgets/composer/useComposer";
import { quotePlaces } from "@/widgets/message/laterParts";
import type { MessageOffers } from "@/widgets/message/messageOffers";

type ReadMessage = (id: string) => ThreadMessage | undefined;

const { request: askWhereToPublish } = usePublishRequests.getState();

/** What the viewer may do with the messages of the conversation around it: the same object while that is the same. */
export function useMessageOffers(
  readMessage: ReadMessage,
  mentionLookup: MentionNameResolver,
): MessageOffers {
  const { thread, act, hasChannels } = useThreadData((data) => ({
    thread: data.about,
    act: data.act,
    hasChannels: data.relations?.list?.some(({ channel }) => channel) ?? false,
  }));
  const { canSendMessages, canDeleteOthersMessages } = useThreadPermissions();
  const { canReplyMessages = true, onForward, onShowMessageHistory } = useThreadCallbacks();
  const { onEditMessage, onDeleteMessage } = useMessageHandlers();
  const canEdit = useCan("editing");
  const canForward = useCan("forwarding");
  const isServiceChat = isSystemChat(thread);

  const reply = useReply(readMessage);
  const { startEditMessage } = useComposer().actions;
  const edit = useStableCallback((messageId: string) => startEditMessage(messageId, readMessage(messageId)));
  const saveTasks = useStableCallback(async (messageId: string, text: string) => {
    // The user was told, and the box shows what the message still says.
    await onEditMessage(messageId, text).catch(() => {});
  });
  const forwardOne = useStableCallback(onForward);

  return useSame<MessageOffers>({
    reply: canSendMessages && canReplyMessages ? reply : undefined,
    replyPrivately: useReplyPrivately(thread, readMessage, mentionLookup),
    edit: canEdit ? edit : undefined,
    pin: useCan("pins") ? act.pin : undefined,
    react: useCan("reactions") ? act.react : undefined,
    remove: useCan("deleting") ? onDeleteMessage : undefined,
    removesOthers: canSendMessages && canDeleteOthersMessages,
    removeFile: useCan("fileRemoval") ? act.removeFile : undefined,
    forward: canForward ? (forwardOne ?? "several") : undefined,
    publish: canSendMessages && hasChannels ? askWhereToPublish : undefined,
    showHistory: useStableCallback(isServiceChat ? undefined : onShowMessageHistory),
    complain: isServiceChat ? undefined : act.complain,
    retrySend: useRetry(canSendMessages ? act.retrySend : undefined),
    cancelSend: act.cancelSend,
    saveTasks: canEdit ? saveTasks : undefined,
  });
}

function useReply(readMessage: ReadMessage) {
  const { setReplyToId } = useComposer().actions;
  const canQuote = useCan("quotes");
  return useStableCallback((messageId: string) => {
    const text = readMessage(messageId)?.text;
    const quote = canQuote && text ? quotePlaces.current?.getSelectionQuote(messageId, text) : null;
    setReplyToId(messageId, quote);
  });
}

function useReplyPrivately(
  thread: ThreadSummary,
  readMessage: ReadMessage,
  mentionLookup: MentionNameResolver,
) {
  const { openChat } = useUserCardActions();
  const userIdOf = usePersonIdOf();
  const viewerId = useViewerUuid();
  const reply = useStableCallback((messageId: string) => {
    const message = readMessage(messageId);
    const userId = userIdOf(message?.authorId);
    if (!message || !userId || userId === viewerId) return;
    // The other chat need not know whom the message mentions, and a quote calls nobody.
    const text = replaceMentionTokens(message.text, mentionLookup);
    const quote = text.trim() ? toMarkdownQuote(text) : undefined;
    void openChat?.(userId, message.authorName, quote);
  });
  return openChat && !isDirectChat(thread) && !isSystemChat(thread) ? reply : undefined;
}

/** Once it is sent, the message stands at the end. */
function useRetry(retrySend: MessageActs["retrySend"] | undefined) {
  const { setShouldScrollToBottom } = useComposer().actions;
  const retry: typeof retrySend =
    retrySend &&
    ((clientId) => {
      setShouldScrollToBottom(true);
      return retrySend(clientId);
    });
  return useStableCallback(retry);
}
