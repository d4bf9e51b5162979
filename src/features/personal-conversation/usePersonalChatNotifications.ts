import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { parseToastNotification, type UserThreadMessage } from "@/entities/messages/payloads";
import { PERSONAL_SPACE, personalThreadKey } from "@/entities/personal-chats/threadKey";
import { GLOBAL_USERS_USER_TOPIC } from "@/entities/personal-chats/topics";
import { readRemovedMessage } from "@/entities/team-overview/payloads";
import {
  enrichToastNotification,
  type NoticeChange,
  readCallEnd,
} from "@/features/notifications/messageNotification";
import { changeNotification } from "@/features/notifications/presenter";
import { presentMessage } from "@/features/notifications/useTeamMessageNotifications";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { readAddedMessage } from "./payloads";

const GLOBAL_NOTIFICATION_EVENT = "toast_notification";

function readNoticeChange(event: string, payload: unknown): NoticeChange | null {
  if (event === "thread_updated") return readCallEnd(readAddedMessage(payload));
  const removed = event === "thread_message_deleted" && readRemovedMessage(payload);
  return removed ? { ...removed, text: null } : null;
}

/** Tells the user of new messages in personal chats. The service has already left out what is muted. */
export function usePersonalChatNotifications(): void {
  const client = useQueryClient();
  const lastId = useRef<string>(null);
  const lastHeard = useRef<UserThreadMessage["message"]>(undefined);
  useGlobalUsersTopic({
    topic: GLOBAL_USERS_USER_TOPIC,
    accessToken: readAccessToken(),
    onMessage({ event, payload }) {
      if (event === "thread_message_added") lastHeard.current = readAddedMessage(payload)?.message;
      const change = readNoticeChange(event, payload);
      if (change) void changeNotification({ ...change, threadId: personalThreadKey(change.threadId) });
      const toast = event === GLOBAL_NOTIFICATION_EVENT ? parseToastNotification(payload) : null;
      if (toast?.thread.type !== "PERSONAL_CHAT" && toast?.thread.type !== "GROUP_CHAT") return;
      if (toast.message.id === lastId.current) return;
      lastId.current = toast.message.id;
      const thread = { ...toast.thread, id: personalThreadKey(toast.thread.id) };
      const heard = lastHeard.current?.id === toast.message.id ? lastHeard.current : undefined;
      void presentMessage(client, PERSONAL_SPACE, enrichToastNotification({ ...toast, thread }, heard));
    },
  });
}
