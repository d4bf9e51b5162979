import { useMemo } from "react";
import { supportsMessageComplaints } from "@/shared/config/contours";
import type { ConversationAddress } from "./conversationAddress";
import { buildMessageHandlers } from "./messageHandlers";
import type { ThreadCallbacks } from "./threadCallbacks";
import type { ThreadData } from "./threadData";
import { useAttachmentDelete } from "./useAttachmentDelete";
import { useMessageComplaint } from "./useMessageComplaint";
import { useMessagePin } from "./useMessagePin";

/** What a screen without a `ThreadData` may bring itself. */
const LEGACY_CALLBACKS = [
  "onSend",
  "onLoadMoreMessages",
  "onEditMessage",
  "onDeleteMessage",
  "onPinMessage",
  "onForward",
  "onShowMessageHistory",
  "onComplaintMessage",
  "onToggleReaction",
  "onAddReaction",
  "onRemoveReaction",
  "typing",
  "onChangeStatus",
  "onChangeDeadline",
  "onChangeTitle",
  "onChangeResponsible",
  "onChangeParticipants",
  "onRemoveParticipant",
  "onChangeAgents",
  "onRemoveAgent",
  "onChangeApps",
  "onRemoveApp",
  "onRetryContacts",
  "onAddRelation",
  "onCreateAndAddRelation",
  "onOpenRelationThread",
  "onCreateDocument",
  "onOpenDocument",
  "onClose",
] as const satisfies (keyof ThreadCallbacks)[];

/**
 * The callbacks of a conversation's screen: its own, and for the rest what its data can do. A key that the screen
 * names replaces the other one, also with nothing.
 */
export function useResolvedThreadCallbacks({
  address,
  data,
  legacyProps,
  callbacks,
}: {
  address: ConversationAddress;
  data: ThreadData | null;
  legacyProps?: ThreadCallbacks | null;
  callbacks?: ThreadCallbacks;
}): ThreadCallbacks {
  const { togglePin } = useMessagePin(address);
  const { deleteAttachment } = useAttachmentDelete(address);
  const { submitComplaint } = useMessageComplaint(address);

  const { sendMessage, updateMessage, deleteMessage } = data ?? {};

  // By themselves, or each message that arrives would hand out new ones.
  const handlers = useMemo(
    () =>
      sendMessage && updateMessage && deleteMessage
        ? buildMessageHandlers({ sendMessage, updateMessage, deleteMessage })
        : {},
    [sendMessage, updateMessage, deleteMessage],
  );
  const changes = useMemo(
    (): ThreadCallbacks => ({
      // They take their change back and say so themselves.
      onPinMessage: (messageId, isPinned) => togglePin(messageId, isPinned).then(doNothing, doNothing),
      onDeleteAttachment: (messageId, id) => deleteAttachment(messageId, id).then(doNothing, doNothing),
      ...(supportsMessageComplaints() && { onComplaintMessage: submitComplaint }),
    }),
    [togglePin, deleteAttachment, submitComplaint],
  );

  if (!data || legacyProps) {
    const legacy = LEGACY_CALLBACKS.map((key) => [key, legacyProps?.[key]]);
    return { ...Object.fromEntries(legacy), ...callbacks };
  }
  return {
    ...handlers,
    ...changes,
    onRetrySend: data.retrySendMessage,
    onCancelSend: data.cancelSendMessage,
    onLoadMoreMessages: data.loadMoreMessages,
    onRetryContacts: data.onRetryContacts,
    onChangeParticipants: data.onChangeParticipants,
    onRemoveParticipant: data.onRemoveParticipant,
    onChangeAgents: data.onChangeAgents,
    onRemoveAgent: data.onRemoveAgent,
    onChangeApps: data.onChangeApps,
    onRemoveApp: data.onRemoveApp,
    onChangeResponsible: data.onChangeResponsible,
    onAddRelation: data.onAddRelation,
    onAddChannelRelation: data.onAddChannelRelation,
    onAddBridgeRelation: data.onAddBridgeRelation,
    onCreateAndAddRelation: data.onCreateAndAddRelation,
    onRemoveRelation: data.onRemoveRelation,
    onRemoveChannelRelation: data.onRemoveChannelRelation,
    ...callbacks,
  };
}

const doNothing = () => {};
