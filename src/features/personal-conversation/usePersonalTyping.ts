import { useMemo } from "react";
import { personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { type ThreadTyping, type TypingLine, useThreadTyping } from "@/entities/threads/useThreadTyping";
import { useThreadData } from "@/features/conversation/threadData";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { globalDmThreadAdapter } from "./adapter";

const useTopic: TypingLine["useTopic"] = (options) =>
  globalDmThreadAdapter.useSubscribe({ scope: null, ...options });

/** Who types in the personal chat around, for the `typing` of its screen. */
export function usePersonalTyping(): ThreadTyping {
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const currentUserId = useThreadData(({ messages }) => messages.viewerId);
  const line = useMemo<TypingLine>(() => {
    const topic = globalDmThreadAdapter.topics.body(globalDmThreadAdapter.asChatId(threadId), null);
    return { topic, chatId: personalChatIdOf(threadId), useTopic };
  }, [threadId]);
  return useThreadTyping({ teamId, threadId, currentUserId, token: readAccessToken(), line });
}
