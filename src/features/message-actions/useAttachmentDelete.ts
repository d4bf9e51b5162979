import { useMutation, useQueryClient } from "@tanstack/react-query";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { findRow } from "@/entities/message-pages/pages";
import { postRealtimeBroadcast } from "@/features/thread-messages/realtimeBroadcast";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import {
  startFilteringDeletedMessage,
  stopFilteringDeletedMessage,
} from "@/shared/lib/query/deletedMessages";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import { type MessagePlace, requireScope, topicOf } from "./messagePlace";

interface AttachmentPlace {
  messageId: string;
  attachmentId: string;
}

/**
 * Takes one file out of a message; a message that is left empty goes with it. Never fails: a refused change is
 * undone, and the user told.
 */
export function useAttachmentDelete(
  place: MessagePlace,
): (messageId: string, attachmentId: string) => Promise<void> {
  const client = useQueryClient();
  const { commands } = place.adapter;

  const { mutateAsync } = useMutation({
    // What waits for the network belongs to this conversation, also when another one is opened.
    mutationKey: ["attachment.delete", place.scope?.threadId],
    async mutationFn({ messageId, attachmentId }: AttachmentPlace) {
      await commands.removeFile?.(requireScope(place, "attachment delete"), messageId, attachmentId);
    },
    onMutate({ messageId, attachmentId }) {
      const scope = requireScope(place, "attachment delete");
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
      stopFilteringDeletedMessage(messageId);
      postRealtimeBroadcast({
        topic: topicOf(place.adapter, change.scope),
        event: "message_deleted",
        payload: { thread_id: change.scope.threadId, message_id: messageId },
      });
    },
    onError(error, { messageId }, change) {
      if (change?.isMessageGone) {
        stopFilteringDeletedMessage(messageId);
        threadMessagesCache.directApplyServerMessage(client, change.scope, change.message);
      } else if (change) {
        const { attachments } = change.message;
        threadMessagesCache.applyEdit(client, change.scope, messageId, { attachments });
      }
      if (!isAbortError(error)) appToast.error(translate("Не удалось удалить вложение"));
    },
    onSettled(_answer, _error, _place, change) {
      if (change) threadMessagesCache.invalidateThread(client, change.scope);
    },
  });
  return useStableCallback((messageId: string, attachmentId: string) =>
    mutateAsync({ messageId, attachmentId }).catch(() => {}),
  );
}
