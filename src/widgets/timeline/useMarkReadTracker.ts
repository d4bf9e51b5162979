import { useCallback, useEffect, useRef } from "react";
import { useLocation } from "react-router";
import { closeOpenThreadNow, registerOpenThread } from "@/entities/conversations/openThreads";
import type { ThreadMessage } from "@/entities/messages/records";
import { signalThreadMarkedRead } from "@/entities/threads/readSignal";
import type { MarkMessagesRead } from "@/features/thread-messages/markMessagesRead";
import { isDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import type { MemberId } from "@/shared/lib/wire/ids";
import { collectReadCandidates, ReadTracker } from "./readTracker";
import type { TimelineItem } from "./timelineItems";
import { useIsInSight } from "./useIsInSight";

const LEAVE_DELAY_MS = 1500;

/** The last messages of threads that were left before anything could be reported, by thread. */
const leaving = new Map<string, ReturnType<typeof setTimeout>>();

interface VisibleRows {
  first: number;
  last: number;
}

interface MarkReadInputs {
  items: readonly TimelineItem[];
  isAtNewest: boolean;
  viewerId: MemberId | null;
  /** Seen with the rest, although they have no rows. */
  hiddenMessages: readonly ThreadMessage[];
  markMessagesRead: MarkMessagesRead;
  unreadReactions: number;
  isTopicReady: boolean;
  enabled: boolean;
  threadId: string;
  /** Whose row tells what is unread here: a dialog with somebody outside has one of its own. */
  rowId: string;
  streamId: string | null;
}

/**
 * Reports the messages that the viewer has seen, and tells the rest of the client that the conversation is open.
 * The function given back takes the indexes of the rows in view.
 */
export function useMarkReadTracker({
  items,
  isAtNewest,
  viewerId,
  hiddenMessages,
  markMessagesRead,
  unreadReactions,
  isTopicReady,
  enabled,
  threadId,
  rowId,
  streamId,
}: MarkReadInputs): (rows: VisibleRows) => void {
  const isVisible = useIsInSight();
  const { pathname: shownPath } = useLocation();
  const tracker = useRef<ReadTracker>(null);
  const visible = useRef<VisibleRows>(null);
  const hasSeenNewest = useRef(false);
  const isReadTold = useRef(false);

  // In the order in which they end: the conversation is let go, its last messages are counted, the tracker stops.
  const isHeldOpen = enabled && isVisible && isAtNewest;
  useEffect(() => {
    if (isHeldOpen) return registerOpenThread(threadId, streamId);
  }, [isHeldOpen, threadId, streamId]);
  useEffect(() => {
    if (isHeldOpen && rowId !== threadId) return registerOpenThread(rowId);
  }, [isHeldOpen, rowId, threadId]);

  const leave = useStableCallback(() => {
    closeOpenThreadNow(threadId);
    // A conversation goes by this id until its details are there: it then gets its own, and nobody has left.
    if (threadId === "0") return;
    if (hasSeenNewest.current || !isAtNewest || !isDocumentVisible()) return;
    const { ids } = collectReadCandidates(items, hiddenMessages, viewerId, visible.current?.first);
    const left = ids.filter((id) => !tracker.current?.hasConfirmed(id));
    if (left.length === 0) return;
    const timer = setTimeout(() => {
      leaving.delete(threadId);
      if (!isDocumentVisible()) return;
      markMessagesRead(left).catch(() => {});
      signalThreadMarkedRead(threadId);
    }, LEAVE_DELAY_MS);
    leaving.set(threadId, timer);
  });
  useEffect(() => {
    clearTimeout(leaving.get(threadId));
    leaving.delete(threadId);
    return leave;
  }, [threadId, leave]);

  // A conversation's tracker ends with its function, so that what is left is never reported to the next one.
  useEffect(() => {
    const current = new ReadTracker(markMessagesRead);
    tracker.current = current;
    return () => {
      current.stop();
      hasSeenNewest.current = false;
      isReadTold.current = false;
    };
  }, [markMessagesRead]);

  const look = useStableCallback(() => {
    // Whoever has chosen another conversation reads nothing here any more, though it is still on the screen.
    const isGoing = chosenPath() !== shownPath;
    if (!enabled || !isVisible || isGoing || !tracker.current) return;
    if (!isAtNewest) isReadTold.current = false;
    const { first, last } = visible.current ?? { first: items.length, last: null };
    if (!isAtNewest && last === null) return;
    // Much that has just come at once may have put the end out of view, which the list tells a moment later.
    const isEndInView = isAtNewest && (last === null || last >= items.length - 1);
    if (isEndInView) hasSeenNewest.current = true;
    // Before the end, the last row in view may show no more than its author.
    const seen = isEndInView
      ? collectReadCandidates(items, hiddenMessages, viewerId, first)
      : collectReadCandidates(items.slice(0, last ?? 0), [], viewerId, first);
    const hasNews = tracker.current.queue(seen, unreadReactions);
    if (isEndInView && (hasNews || !isReadTold.current)) {
      isReadTold.current = true;
      signalThreadMarkedRead(threadId);
    }
  });
  // Which of new rows are in view the list tells a moment later; until then the indexes are those of the old ones.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes what has been seen
  useEffect(() => {
    const frame = requestAnimationFrame(look);
    return () => cancelAnimationFrame(frame);
  }, [
    look,
    items,
    hiddenMessages,
    viewerId,
    isVisible,
    shownPath,
    enabled,
    isAtNewest,
    unreadReactions,
    markMessagesRead,
  ]);

  useEffect(() => {
    if (isVisible) tracker.current?.resume();
  }, [isVisible]);
  useEffect(() => {
    if (isTopicReady) tracker.current?.flush();
  }, [isTopicReady]);

  return useCallback(
    (rows) => {
      const known = visible.current;
      visible.current = rows;
      if (known?.first !== rows.first || known.last !== rows.last) look();
    },
    [look],
  );
}
