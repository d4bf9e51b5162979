import { useEffect, useEffectEvent } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { readConversation } from "@/entities/conversations/rows";
import { onThreadMarkedRead } from "@/entities/threads/readSignal";
import { forgetOpenUnreadCount, rememberOpenUnreadCount } from "@/entities/threads/unreadAtOpen";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";

interface OpenThread {
  teamId: string | null | undefined;
  threadId: string | null | undefined;
}

/** Tells when the open thread was read on screen. Until then it is kept how much was unread when it opened. */
export function useReadOnScreen({ teamId, threadId }: OpenThread, onRead: () => void): void {
  const isVisible = useDocumentVisible();
  const tell = useEffectEvent(onRead);
  useEffect(() => {
    if (!isVisible || !teamId || !threadId) return;
    rememberOpenUnreadCount(threadId, readConversation(conversationKey(teamId, threadId)).unread);
    return onThreadMarkedRead(threadId, () => {
      forgetOpenUnreadCount(threadId);
      tell();
    });
  }, [isVisible, teamId, threadId]);
}
