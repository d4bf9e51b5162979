import { isChatThread, isSystemChat } from "@/entities/threads/kinds";
import type { ThreadData } from "@/features/conversation/threadData";
import type { ConversationTarget } from "@/shared/lib/addresses/conversationActionPath";

type Conversation = Pick<ThreadData, "place" | "about" | "lacks">;

/** Where the service keeps the draft; null where it keeps none. */
export function draftAddressOf({ place, about, lacks }: Conversation): ConversationTarget | null {
  const { threadId: id, streamId } = place;
  if (lacks?.has("serverDraft") || isSystemChat(about)) return null;
  return isChatThread(about) ? { kind: "chat", id } : { kind: "thread", id, streamId };
}
