import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { deleteBridgeMessage } from "@/entities/bridges/api";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { deleteThreadMessage } from "@/entities/messages/api";
import { type Deletion, forgetDeletion, keepDeletion, listDeletions } from "@/entities/outbox/deletions";
import { afterPageLife, PAGE_ID, startAtEachVisit } from "@/entities/outbox/pageLife";
import { deletePersonalMessage } from "@/entities/personal-chats/api";
import { isPersonalThreadKey, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import {
  startFilteringDeletedMessage,
  stopFilteringDeletedMessage,
} from "@/shared/lib/query/deletedMessages";
import { appToast } from "@/shared/lib/toast";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { sendDeletion } from "./sendDeletion";

/** What was deleted on a page that is gone before the service heard of it goes out from here, whatever chat is open. */
export function useLeftDeletions(): void {
  const client = useQueryClient();
  useEffect(() => startAtEachVisit(() => takeUpDeletions(client)), [client]);
}

export function takeUpDeletions(client: QueryClient): () => void {
  const watching = new AbortController();
  for (const { messageId, page } of listDeletions()) {
    const takeUp = () => {
      // The deletion may have been sent or undone since, or another window has taken it up.
      const deletion = listDeletions().find((left) => left.messageId === messageId && left.page === page);
      if (deletion) void finish(client, deletion);
    };
    if (page !== PAGE_ID) afterPageLife(page, takeUp, watching.signal).catch(() => {});
  }
  return () => watching.abort();
}

async function finish(client: QueryClient, deletion: Deletion): Promise<void> {
  const { messageId } = deletion;
  const scope = { teamId: asTeamId(deletion.teamId), threadId: toThreadId(deletion.threadId) };
  keepDeletion(deletion);
  startFilteringDeletedMessage(client, messageId);
  threadMessagesCache.removeMessage(client, scope, messageId);
  try {
    await sendDeletion(messageId, () => requestDeletion(deletion));
  } catch (error) {
    if (isAbortError(error)) return;
    forgetDeletion(messageId);
    threadMessagesCache.refetchThreadSoon(client, scope);
    appToast.error(translate("Не удалось удалить сообщение"));
  } finally {
    stopFilteringDeletedMessage(messageId);
  }
}

/** By the address alone: nobody has opened that conversation. */
function requestDeletion({ teamId, threadId, streamId, resource, messageId }: Deletion): Promise<void> {
  if (resource) return deleteThreadMessage(teamId, threadId, messageId, { resource, streamId });
  if (isPersonalThreadKey(threadId)) return deletePersonalMessage(personalChatIdOf(threadId), messageId);
  const [, bridgeId = "", dialogId = ""] = threadId.split(":");
  return deleteBridgeMessage(teamId, bridgeId, dialogId, messageId);
}
