import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef } from "react";
import { useNavigate } from "react-router";
import { offerLostDraft } from "@/entities/drafts/offerDraft";
import { personalChatsCache, personalScope } from "@/entities/personal-chats/cache";
import { PERSONAL_SPACE } from "@/entities/personal-chats/threadKey";
import { GLOBAL_USERS_USER_TOPIC, globalUsersThreadTopic } from "@/entities/personal-chats/topics";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { threadDetailsCache } from "@/entities/threads/cache";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { mePath } from "@/shared/lib/routes/paths";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { readChatId, readMemberChange } from "./payloads";
import { applyPersonalCallEvent } from "./personalCalls";

/**
 * Keeps the name, the people and the call of an open chat true, and leads away who isn't in it any more.
 * Tells how often its topic was joined.
 */
export function usePersonalThreadLifecycle(chatId: string): number {
  const client = useQueryClient();
  const navigate = useNavigate();
  const accessToken = readAccessToken();
  const viewerId = useViewerIn(PERSONAL_SPACE);
  const reload = () => threadDetailsCache.refetchSoon(client, personalScope(chatId));

  const noteDocument = (event: string, payload: unknown) => {
    const scope = personalScope(chatId);
    const removedId = normalizeWireId(asRecord(payload)?.document_id);
    // The event names the document without its text.
    if (event === "thread_document_added") threadDetailsCache.refetchDocumentsSoon(client, scope);
    if (event === "thread_document_removed" && removedId)
      threadDetailsCache.removeDocument(client, scope, removedId);
  };

  const isOut = useRef(false);
  const leaveWhenOut = ({ event, payload }: TopicEvent): boolean => {
    const isViewerOut = event === "thread_user_removed" && readMemberChange(payload)?.userId === viewerId;
    const isOfThis = (readChatId(payload) ?? chatId) === chatId;
    if (!isOfThis || !(isViewerOut || event === "thread_removed")) return false;
    // Both topics may tell it.
    if (!isOut.current) {
      const { teamId, threadId } = personalScope(chatId);
      offerLostDraft(teamId, threadId);
    }
    isOut.current = true;
    personalChatsCache.dropChat(client, chatId);
    void navigate(mePath(), { replace: true });
    return true;
  };
  // Whoever is out may hear it only there.
  useGlobalUsersTopic({ topic: GLOBAL_USERS_USER_TOPIC, accessToken, onMessage: leaveWhenOut });

  const { joinCount } = useGlobalUsersTopic({
    topic: globalUsersThreadTopic(chatId),
    accessToken,
    onMessage(told) {
      const { event, payload } = told;
      if (leaveWhenOut(told)) return;
      // Also on the viewer's own topic, which is joined later.
      if (event.startsWith("call_")) applyPersonalCallEvent(chatId, { event, payload });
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
