import { GLOBAL_USERS_USER_TOPIC } from "@/entities/personal-chats/topics";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { readChatId } from "./payloads";
import { applyPersonalCallEvent, recheckPersonalCalls } from "./personalCalls";

/** Hears who is in which personal call, for a window without the lists of chats. */
export function PersonalCalls(): null {
  const { joinCount } = useGlobalUsersTopic({
    topic: GLOBAL_USERS_USER_TOPIC,
    accessToken: readAccessToken(),
    onMessage({ event, payload }) {
      const chatId = event.startsWith("call_") ? readChatId(payload) : null;
      if (chatId) applyPersonalCallEvent(chatId, { event, payload });
    },
  });
  useRejoinResync({ joinCount, resync: recheckPersonalCalls });
  return null;
}
