import { isChatThread } from "@/entities/threads/kinds";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import type { CallConversation } from "./callSession";

/** Where a call from the open conversation goes; null where no calls are made, and outside of conversations. */
export function useCalledConversation(): CallConversation | null {
  const known = useOptionalThreadData(({ place, about }): CallConversation | null => {
    const threadId = about.callThreadId === undefined ? place.threadId : about.callThreadId;
    if (!threadId || threadId === "0") return null;
    const { teamId, streamId } = place;
    return { teamId, threadId, streamId, kind: isChatThread(about) ? "chat" : "thread", title: about.name };
  });
  return known ?? null;
}
