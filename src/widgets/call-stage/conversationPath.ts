import { isPersonalThreadKey, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import type { CallConversation } from "@/features/call-session/callSession";
import { chatPath, meChatPath, streamChatPath } from "@/shared/lib/routes/paths";

/** The page of the conversation whose call it is. */
export function conversationPath({ teamId, threadId, streamId, kind }: CallConversation): string {
  if (isPersonalThreadKey(threadId)) return meChatPath(personalChatIdOf(threadId));
  return kind === "thread" && streamId
    ? streamChatPath(teamId, streamId, threadId)
    : chatPath(teamId, threadId);
}
