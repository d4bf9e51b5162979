import { isPersonalThreadKey, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import type { CallConversation } from "@/features/call-session/callSession";
import { toPageAddress } from "@/shared/lib/routes/pageAddress";
import { chatPath, meChatPath, streamChatPath } from "@/shared/lib/routes/paths";

/** The page of the conversation whose call it is, for another window. */
export function conversationAddress({ teamId, threadId, streamId, kind }: CallConversation): string {
  if (isPersonalThreadKey(threadId)) return meChatPath(personalChatIdOf(threadId));
  const isInStream = kind === "thread" && streamId;
  const path = isInStream ? streamChatPath(streamId, threadId) : chatPath(threadId);
  return toPageAddress(path, teamId);
}
