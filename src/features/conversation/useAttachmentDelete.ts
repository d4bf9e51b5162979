import { useMutation, useQueryClient } from "@tanstack/react-query";
import { deleteThreadMessageAttachment } from "@/entities/messages/api";
import { threadMessagesCache } from "@/entities/messages/cache";
import { findRow } from "@/entities/messages/pages";
import { postRealtimeBroadcast } from "@/features/thread-messages/realtimeBroadcast";
import { threadTopicFor } from "@/shared/lib/addresses/topics";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import {
  startFilteringDeletedMessage,
  stopFilteringDeletedMessage,
} from "@/shared/lib/query/deletedMessages";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import { type ConversationAddress, messagesScopeOf, requireThread } from "./conversationAddress";

interface AttachmentPlace {
  messageId: string;
  attachmentId: string;
}

/** Takes one file out of a message. A message that is left empty goes with it. */
export function useAttachmentDelete(address: ConversationAddress) {
  const client = useQueryClient();
  const { resource = "thread", streamId } = address;

  const { mutateAsync, isPending } = useMutation({
    // What waits for the network belongs to this conversation, also when another one is opened.
    mutationKey: ["attachment.delete", address.threadId],
    mutationFn({ messageId, attachmentId }: AttachmentPlace) {
      const { teamId, threadId } = requireThread(address, "attachment delete");
      return deleteThreadMessageAttachment(teamId, threadId, messageId, attachmentId, { resource, streamId });
    },
    onMutate({ messageId, attachmentId }) {
      const scope = messagesScopeOf(requireThread(address, "attachment delete"));
      const cached = threadMessagesCache.getThreadMessagesData(client, scope);
      const message = cached && findRow(cached, messageId);
      if (!message) return undefined;
      const attachments = message.attachments.filter(({ id }) => id !== attachmentId);
      const isMessageGone = attachments.length === 0 && !message.text.trim();
      if (isMessageGone) {
        startFilteringDeletedMessage(client, messageId);
        threadMessagesCache.removeMessage(client, scope, messageId);
      } else {
        threadMessagesCache.applyEdit(client, scope, messageId, { attachments });
      }
      return { scope, message, isMessageGone };
    },
    onSuccess(_answer, { messageId }, change) {
      if (!change?.isMessageGone) return;
      const { threadId } = change.scope;
      stopFilteringDeletedMessage(messageId);
      postRealtimeBroadcast({
        topic: threadTopicFor(resource, threadId, streamId),
        event: "message_deleted",
        payload: { thread_id: threadId, message_id: messageId },
      });
    },
    onError(error, { messageId }, change) {
      if (change?.isMessageGone) {
        stopFilteringDeletedMessage(messageId);
        threadMessagesCache.insertOptimisticMessage(client, change.scope, change.message);
      } else if (change) {
        const { attachments } = change.message;
        threadMessagesCache.applyEdit(client, change.scope, messageId, { attachments });
      }
      if (!isAbortError(error)) appToast.error(translate("Не удалось удалить вложение"));
    },
    onSettled(_answer, _error, _place, change) {
      if (change) threadMessagesCache.invalidateThread(client, change.scope, { throttle: "short" });
    },
  });

  const deleteAttachment = useStableCallback((messageId: string, attachmentId: string) =>
    mutateAsync({ messageId, attachmentId }),
  );
  return { deleteAttachment, isPending };
}
