import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { parseToastNotification } from "@/entities/messages/payloads";
import { PERSONAL_SPACE, personalThreadKey } from "@/entities/personal-chats/threadKey";
import { GLOBAL_USERS_USER_TOPIC } from "@/entities/personal-chats/topics";
import { presentMessage } from "@/features/notifications/useTeamMessageNotifications";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { readAccessToken } from "@/shared/lib/storage/accessToken";

const GLOBAL_NOTIFICATION_EVENT = "toast_notification";

/** Tells the user of new messages in personal chats. The service has already left out what is muted. */
export function usePersonalChatNotifications(): void {
  const client = useQueryClient();
  const lastId = useRef<string>(null);
  useGlobalUsersTopic({
    topic: GLOBAL_USERS_USER_TOPIC,
    accessToken: readAccessToken(),
    onMessage({ event, payload }) {
      const toast = event === GLOBAL_NOTIFICATION_EVENT ? parseToastNotification(payload) : null;
      if (toast?.thread.type !== "PERSONAL_CHAT" && toast?.thread.type !== "GROUP_CHAT") return;
      if (toast.message.id === lastId.current) return;
      lastId.current = toast.message.id;
      const thread = { ...toast.thread, id: personalThreadKey(toast.thread.id) };
      void presentMessage(client, PERSONAL_SPACE, { ...toast, thread });
    },
  });
}
