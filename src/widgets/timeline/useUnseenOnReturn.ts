import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { useIsOnline } from "@/shared/lib/platform/useIsOnline";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { messageKey, UNREAD_DIVIDER_KEY } from "./timelineItems";
import { findFirstUnseenAfter } from "./unreadAnchor";
import { useIsInSight } from "./useIsInSight";

/** A page that has slept, or was cut off, hears only after a while what it has missed. */
const CATCH_UP_MS = 8000;
/** Nothing is written before it. */
const ELSEWHERE = -Infinity;

interface ReturnInputs {
  list: RefObject<VirtualListHandle | null>;
  messages: readonly ThreadMessageView[];
  viewerId: string | null;
  isAtBottom: boolean;
  isTopicReady: boolean;
}

/**
 * Who was at the end of the conversation when he left the page, or when the line was cut, comes back to the first
 * message that he hasn't seen, unless he has gone elsewhere by himself. The divider must stand above `unseenId`;
 * `isReturning` holds until the view has gone there.
 */
export function useUnseenOnReturn({ list, messages, viewerId, isAtBottom, isTopicReady }: ReturnInputs) {
  const isInSight = useIsInSight();
  const isOnline = useIsOnline();
  const [hasJoined, setJoined] = useState(isTopicReady);
  if (isTopicReady && !hasJoined) setJoined(true);
  const isListening = useDocumentVisible() && isOnline && (isTopicReady || !hasJoined);
  const isPresent = isInSight && isListening;
  /** Under a dialog alone the page hears everything in time. */
  const hearsLate = useRef(false);
  useLayoutEffect(() => {
    if (!isListening) hearsLate.current = true;
  }, [isListening]);
  const [seenKey, setSeenKey] = useState<string | null>(null);
  /** What was written later came before his eyes. */
  const [returnedAt, setReturnedAt] = useState(Infinity);
  const unseen = useMemo(() => {
    const id = seenKey && findFirstUnseenAfter(messages, seenKey, viewerId, returnedAt);
    return messages.find((message) => message.id === id);
  }, [seenKey, messages, viewerId, returnedAt]);
  /** When that was written to which the view has gone: what he missed before it may come later, but nothing after it. */
  const [reachedAt, setReachedAt] = useState(Infinity);
  const isReturning = unseen !== undefined && unseen.createdAt < reachedAt;

  const standAtEnd = () => {
    const last = messages.at(-1);
    if (!last) return;
    setSeenKey(messageKey(last));
    setReturnedAt(Infinity);
    setReachedAt(Infinity);
  };
  const leave = useEffectEvent(() => {
    if (!isAtBottom) return;
    if (!seenKey) hearsLate.current = !isListening;
    standAtEnd();
  });
  const comeBack = useEffectEvent(() => {
    if (!seenKey || unseen || reachedAt === ELSEWHERE) return;
    if (hearsLate.current) setReturnedAt(Date.now());
    else setSeenKey(null);
    // His own messages from another device may have moved the end.
    list.current?.scrollToBottom();
  });
  useLayoutEffect(() => (isPresent ? comeBack() : leave()), [isPresent]);
  /** The conversation was opened while the line was cut. */
  const opensAway = !isPresent && isAtBottom && seenKey === null;
  useLayoutEffect(() => {
    if (opensAway) leave();
  }, [opensAway]);
  const lookBack = useEffectEvent(() => {
    if (isInSight && !isPresent && !unseen) setSeenKey(null);
  });
  // Who reads on elsewhere while the line is cut stays there.
  useEffect(() => {
    if (!isAtBottom) lookBack();
  }, [isAtBottom]);

  // Nothing was missed: what comes from now on comes before his eyes, and must not move the view.
  const hasMissedNothing = isPresent && seenKey !== null && !unseen;
  useEffect(() => {
    if (!hasMissedNothing) return;
    const timer = setTimeout(() => setSeenKey(null), isAtBottom ? CATCH_UP_MS : 0);
    return () => clearTimeout(timer);
  }, [hasMissedNothing, isAtBottom]);

  useLayoutEffect(() => {
    if (!isPresent || !isReturning || !list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) return;
    list.current.releaseBottomPin();
    setReachedAt(unseen.createdAt);
  }, [list, isPresent, isReturning, unseen]);

  const goElsewhere = () => setReachedAt(ELSEWHERE);
  return {
    unseenId: unseen?.id,
    isReturning,
    goElsewhere,
    /** Whoever moves the view by himself has what he missed before his eyes, and nothing takes him back to it. */
    noteMove() {
      // From the end the view is still to be taken there.
      if (unseen && !(isReturning && isAtBottom)) goElsewhere();
    },
    /** From under a dialog he goes to the end, too. What was missed while the line was cut comes first all the same. */
    noteSent() {
      if (isListening && !isInSight) standAtEnd();
    },
  };
}
