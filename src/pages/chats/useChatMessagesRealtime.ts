import { useQueryClient } from "@tanstack/react-query";
import { personalChatsCache } from "@/entities/chats/cache";
import { readChatMessageAddedPayload, readChatMessageDeletedPayload } from "@/entities/chats/records";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { threadMessagesTopicFor } from "@/shared/lib/addresses/topics";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";

const ADDED = new Set(["thread_message_added", "message_added"]);
const DELETED = new Set(["thread_message_deleted", "message_removed"]);

/** Keeps the workspace's list of chats in step with the open one. */
export function useChatMessagesRealtime({
  teamId,
  chatId,
  currentUserId,
}: {
  teamId: string;
  chatId: string;
  currentUserId: string | null;
}): void {
  const client = useQueryClient();
  const { messageAdded, messageDeleted } = personalChatsCache.events;

  function onMessage({ event, payload }: TopicEvent) {
    const added = ADDED.has(event) && readChatMessageAddedPayload(payload);
    const deleted = DELETED.has(event) && readChatMessageDeletedPayload(payload);
    if (added) messageAdded(client, teamId, added, [currentUserId]);
    else if (deleted) messageDeleted(client, teamId, deleted);
    else if (added === null || deleted === null) {
      telemetry.addBreadcrumb({
        category: "chat.realtime",
        message: "schema_decode_failed",
        level: "info",
        data: { teamId, chatId, event },
      });
    }
  }
  useTeamSocketTopic({
    teamId,
    topic: threadMessagesTopicFor(chatResourceKind(), chatId, null),
    token: useTeamTokenQuery(teamId).data,
    onMessage,
  });
}
