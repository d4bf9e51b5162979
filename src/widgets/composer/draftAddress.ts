import { isChatThread, isSystemChat } from "@/entities/threads/kinds";
import type { ThreadData } from "@/features/conversation/threadData";
import type { ConversationTarget } from "@/shared/lib/addresses/conversationActionPath";

type Conversation = Pick<ThreadData, "place" | "details" | "resolvedStreamId" | "lacks">;

/** Where the service keeps the draft; null where it keeps none. */
export function draftAddressOf(conversation: Conversation): ConversationTarget | null {
  const { place, details, resolvedStreamId: streamId = null, lacks } = conversation;
  const thread = { type: details?.type };
  if (lacks?.has("serverDraft") || isSystemChat(thread)) return null;
  if (isChatThread(thread)) return { kind: "chat", id: place.threadId };
  return { kind: "thread", id: place.threadId, streamId };
}
