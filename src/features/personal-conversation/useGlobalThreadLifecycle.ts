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
import { applyPersonalCallEvent } from "./personalCalls";

/** Keeps the name, the people and the call of an open chat true. Tells how often its topic was joined. */
export function useGlobalThreadLifecycle(chatId: string): number {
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
      // Also on the viewer's own topic, which is joined later.
      else if (event.startsWith("call_")) applyPersonalCallEvent(chatId, { event, payload });
      else if (event.startsWith("thread_document_")) noteDocument(event, payload);
      else if (event === "thread_updated" || event.startsWith("thread_user_")) reload();
    },
  });

  const catchUp = useEffectEvent(reload);
  useEffect(() => {
    if (joinCount > 1) catchUp();
  }, [joinCount]);
  return joinCount;
}
