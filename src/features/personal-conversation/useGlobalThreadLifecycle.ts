import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { globalChatsCache, personalScope } from "@/entities/personal-chats/cache";
import { globalUsersThreadTopic } from "@/entities/personal-chats/topics";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { readMemberChange } from "./payloads";

/** Keeps the name and the people of an open chat true. */
export function useGlobalThreadLifecycle(chatId: string): void {
  const client = useQueryClient();
  const viewerId = useViewerStore(({ viewer }) => viewer?.id);
  const reload = () => threadDetailsCache.invalidate(client, personalScope(chatId));

  const noteDocument = (event: string, payload: unknown) => {
    const scope = personalScope(chatId);
    const removedId = normalizeWireId(asRecord(payload)?.document_id);
    // It is named without its text.
    if (event === "thread_document_added") threadDetailsCache.invalidateDocuments(client, scope);
    if (event === "thread_document_removed" && removedId)
      threadDetailsCache.removeDocument(client, scope, removedId);
  };

  const { joinCount } = useGlobalUsersTopic({
    topic: globalUsersThreadTopic(chatId),
    accessToken: readAccessToken(),
    onMessage({ event, payload }) {
      const isViewerOut = event === "thread_user_removed" && readMemberChange(payload)?.userId === viewerId;
      if (event === "thread_removed" || isViewerOut) globalChatsCache.dropChat(client, chatId);
      else if (event.startsWith("thread_document_")) noteDocument(event, payload);
      else if (event === "thread_updated" || event.startsWith("thread_user_")) reload();
    },
  });

  const catchUp = useEffectEvent(reload);
  useEffect(() => {
    if (joinCount > 1) catchUp();
  }, [joinCount]);
}
