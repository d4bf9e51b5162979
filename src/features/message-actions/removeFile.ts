import { threadMessagesCache } from "@/entities/message-pages/cache";
import { findRow } from "@/entities/message-pages/pages";
import { type MessagesPlace, messagesTopicOf } from "@/entities/messages/threadAdapter";
import { postRealtimeBroadcast } from "@/features/thread-messages/realtimeBroadcast";
import { isAbortError } from "@/shared/lib/async/abort";
import { noLineText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import {
  startFilteringDeletedMessage,
  stopFilteringDeletedMessage,
} from "@/shared/lib/query/deletedMessages";
import { runMutation } from "@/shared/lib/query/runMutation";
import { appToast } from "@/shared/lib/toast";

/**
 * Takes one file out of a message; a message that is left empty goes with it. Never fails: a refused change is
 * undone, and the user told.
 */
export async function removeFile(place: MessagesPlace, messageId: string, fileId: string): Promise<void> {
  const { client, adapter, scope } = place;
  await runMutation(client, {
    mutationFn: async () => adapter.commands.removeFile?.(scope, messageId, fileId),
    onMutate() {
      const cached = threadMessagesCache.getThreadMessagesData(client, scope);
      const message = cached && findRow(cached, messageId);
      if (!message) return undefined;
      const attachments = message.attachments.filter(({ id }) => id !== fileId);
      const isMessageGone = attachments.length === 0 && !message.text.trim();
      if (isMessageGone) {
        startFilteringDeletedMessage(client, messageId);
        threadMessagesCache.removeMessage(client, scope, messageId);
      } else {
        threadMessagesCache.applyEdit(client, scope, messageId, { attachments });
      }
      return { message, isMessageGone };
    },
    onSuccess(_answer, _variables, change) {
      if (!change?.isMessageGone) return;
      stopFilteringDeletedMessage(messageId);
      postRealtimeBroadcast({
        topic: messagesTopicOf(place),
        event: "message_deleted",
        payload: { thread_id: scope.threadId, message_id: messageId },
      });
    },
    onError(error, _variables, change) {
      if (change?.isMessageGone) {
        stopFilteringDeletedMessage(messageId);
        threadMessagesCache.directApplyServerMessage(client, scope, change.message);
      } else if (change) {
        const { attachments } = change.message;
        threadMessagesCache.applyEdit(client, scope, messageId, { attachments });
      }
      if (!isAbortError(error)) appToast.error(noLineText(error) ?? translate("Не удалось удалить вложение"));
    },
    onSettled(_answer, _error, _variables, change) {
      if (change) threadMessagesCache.refetchThreadSoon(client, scope);
    },
  }).catch(() => {});
}
