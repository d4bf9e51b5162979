import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { messageKey, UNREAD_DIVIDER_KEY } from "./timelineItems";
import { findFirstUnseenAfter } from "./unreadAnchor";

/** A page that has slept hears only after a while what it has missed. */
const CATCH_UP_MS = 8000;

interface ReturnInputs {
  list: RefObject<VirtualListHandle | null>;
  messages: readonly ThreadMessageView[];
  viewerId: string | null;
  isAtBottom: boolean;
}

/**
 * Who left the page at the end of the conversation comes back to the first message that he hasn't seen. The divider
 * must stand above `unseenId`; `isReturning` holds until the view has gone there.
 */
export function useUnseenOnReturn({ list, messages, viewerId, isAtBottom }: ReturnInputs) {
  const isPageVisible = useDocumentVisible();
  const [seenKey, setSeenKey] = useState<string | null>(null);
  const unseenId = useMemo(
    () => seenKey && findFirstUnseenAfter(messages, seenKey, viewerId),
    [seenKey, messages, viewerId],
  );

  const onVisibilityChange = useEffectEvent(() => {
    const last = messages.at(-1);
    if (!isPageVisible && isAtBottom && last) setSeenKey(messageKey(last));
    // His own messages from another device may have moved the end.
    if (isPageVisible && seenKey && !unseenId) list.current?.scrollToBottom();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change is the event
  useLayoutEffect(() => onVisibilityChange(), [isPageVisible]);

  // Nothing was missed: what comes from now on comes before his eyes, and must not move the view.
  const hasMissedNothing = isPageVisible && seenKey !== null && !unseenId;
  useEffect(() => {
    if (!hasMissedNothing) return;
    const timer = setTimeout(() => setSeenKey(null), isAtBottom ? CATCH_UP_MS : 0);
    return () => clearTimeout(timer);
  }, [hasMissedNothing, isAtBottom]);

  const [returnedTo, setReturnedTo] = useState<string | null>(null);
  const isReturning = Boolean(unseenId) && unseenId !== returnedTo;
  useLayoutEffect(() => {
    if (!isPageVisible || !isReturning || !list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) return;
    list.current.releaseBottomPin();
    setReturnedTo(unseenId);
  }, [list, isPageVisible, isReturning, unseenId]);

  return { unseenId, isReturning };
}
