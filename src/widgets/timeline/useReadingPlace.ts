import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useLocation } from "react-router";
import type { ThreadMessage } from "@/entities/messages/records";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { keepLeftPlace, type LeftPlace, readLeftPlace } from "@/features/thread-messages/leftPlaces";
import type { MessagesWindow } from "@/features/thread-messages/messagesWindow";
import { hasSameContent } from "@/shared/lib/hasSameContent";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { useIsOnline } from "@/shared/lib/platform/useIsOnline";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import {
  countBelow,
  type Goal,
  isCatchingUp,
  nextPlace,
  openPlace,
  type ReadingEvent,
  staysUntil,
} from "./readingPlace";
import { messageKey, UNREAD_DIVIDER_KEY } from "./timelineItems";
import { useIsInSight } from "./useIsInSight";
import { MESSAGE_HASH } from "./useMessageJump";
import { type UnreadAnchorInputs, useOpenAtUnreadAnchor } from "./useOpenAtUnreadAnchor";

/** A page that has slept, or was cut off, hears only after a while what it has missed. */
const CATCH_UP_MS = 8000;

interface ReadingPlaceInputs extends Omit<UnreadAnchorInputs, "opensElsewhere" | "unreadWindow"> {
  list: RefObject<VirtualListHandle | null>;
  unreadWindow: MessagesWindow | undefined;
  /** The service's events are heard. */
  isLive: boolean;
}

export type ReadingPlace = ReturnType<typeof useReadingPlace>;

/**
 * Where the reader of a conversation stands: it opens at the message that was asked for, or where he has left it, or
 * else at its first unread message; who comes back to its end is led to what he has missed. `nextPlace` decides, and
 * here the view goes there. The reader comes first: tell whatever he does to the view.
 */
export function useReadingPlace(inputs: ReadingPlaceInputs) {
  const { threadId, list, messages, viewerId, isFetching, isLoaded, unreadWindow, startMove } = inputs;
  const hasNewer = unreadWindow?.hasNewer ?? false;
  const { hash } = useLocation();
  const [start] = useState(() => openPlace(findStart(threadId, hash)));
  const place = useRef(start);
  /** What the screen shows of it: neither a scrolled row nor a message that is seen at once draws it anew. */
  const [drawn, draw] = useState(() => toDrawn(start, 0));
  const latestDrawn = useRef(drawn);
  const { goal, isOpen, isAtEnd, missedId } = drawn;
  /** The view has gone there, and comes to rest. */
  const [reached, setReached] = useState<Goal | null>(null);

  const { anchor, isAwaited, unreadCount } = useOpenAtUnreadAnchor({
    ...inputs,
    opensElsewhere: goal?.to !== "unreadOrEnd",
  });
  const isUncovered =
    !goal || goal === reached || !(isElsewhere(goal) || (goal.to === "unreadOrEnd" && isAwaited));
  const [isShown, setShown] = useState(isUncovered);
  if (isUncovered && !isShown) setShown(true);

  const tell = useStableCallback((event: ReadingEvent) => {
    const unreadFrom = anchor === null ? null : anchor?.messageId;
    const chat = { messages, viewerId, unreadFrom, hasNewer };
    let next = nextPlace(place.current, event, chat);
    // The newest messages may still have to come.
    if (next.goal?.to === "end" && !hasNewer) {
      list.current?.scrollToBottom();
      next = nextPlace(next, { is: "arrived" }, chat);
    }
    place.current = next;
    const now = toDrawn(next, countBelow(next, chat));
    // Even a state that stays the same may cost React a drawing.
    if (hasSameContent(latestDrawn.current, now)) return;
    latestDrawn.current = now;
    draw(now);
  });

  const openAtEnd = useStableCallback(() => {
    if (goal?.to === "unreadOrEnd" && !hasNewer) list.current?.scrollToBottom();
  });
  const hasMessages = messages.length > 0;
  // In a tab that nobody looks at yet, the list follows nothing.
  useLayoutEffect(() => {
    if (hasMessages) openAtEnd();
  }, [hasMessages, openAtEnd]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes where the reader stands
  useLayoutEffect(() => tell({ is: "loaded" }), [tell, messages, anchor, hasNewer, viewerId]);

  // To the goal, as soon as it has a row

  const go = useStableCallback(() => {
    if (!goal || goal !== place.current.goal || goal === reached) return;
    if (goal.to === "unread" && list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) {
      list.current.releaseBottomPin();
      setReached(goal);
    } else if (goal.to === "leftPlace") {
      if (scrollToPlace(list.current, messages, goal.place)) setReached(goal);
      else if (isLoaded) tell({ is: "notFound" });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the messages say when the row can be there
  useLayoutEffect(go, [go, goal, messages, isLoaded]);
  // What is still being loaded must not take the view along from there.
  const isResting = goal !== null && goal === reached && !(isElsewhere(goal) && isFetching);
  useEffect(() => {
    if (!isResting) return;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => tell({ is: "arrived" }));
    });
    return () => cancelAnimationFrame(frame);
  }, [isResting, tell]);

  // Away and back

  const isInSight = useIsInSight();
  const isOnline = useIsOnline();
  const [hasJoined, setJoined] = useState(inputs.isLive);
  if (inputs.isLive && !hasJoined) setJoined(true);
  /** Under a dialog alone the page hears everything in time. */
  const isListening = useDocumentVisible() && isOnline && (inputs.isLive || !hasJoined);
  const isPresent = isInSight && isListening;
  const standsAtEnd = !goal && isAtEnd && isLoaded;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a conversation may also be opened without a line
  useLayoutEffect(() => {
    tell(isPresent ? { is: "cameBack", at: Date.now() } : { is: "left", hearsLate: !isListening });
  }, [tell, isPresent, isListening, standsAtEnd]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: more may follow each message
  useEffect(() => {
    if (!drawn.isCatchingUp) return;
    const timer = setTimeout(() => tell({ is: "caughtUp" }), CATCH_UP_MS);
    return () => clearTimeout(timer);
  }, [drawn.isCatchingUp, messages, tell]);

  const isLateNews = (messages.at(-1)?.createdAt ?? 0) < (drawn.staysUntil ?? 0);

  const leave = useStableCallback(() => {
    if (!isShown) return;
    const { movedBy, goal, isAtEnd } = place.current;
    // A jump that the reader asked for leaves no place to come back to.
    const isInside = movedBy === "hand" && goal?.to !== "end" && (hasNewer || !isAtEnd);
    keepLeftPlace(
      threadId,
      isInside ? readPlace(list.current, messages, missedId ?? anchor?.messageId) : null,
    );
  });
  useLayoutEffect(() => leave, [leave]);

  return {
    isShown,
    isAtEnd,
    /** From then on messages in view count as read. */
    isBeingRead: isOpen,
    /** The reader is still to be led to what comes at the end while he is cut off. */
    isAway: drawn.isAway,
    /** The reader is being taken to what he has missed. Until the view rests there, the list may tell of its end. */
    isReturning: isOpen && goal?.to === "unread",
    /** What is still being loaded doesn't take the view along. */
    holdsPlace: (!isOpen && goal !== null && goal === reached && isElsewhere(goal)) || isLateNews,
    opensAtMessage: goal?.to === "message",
    firstUnreadId: anchor?.messageId,
    /** The divider stands above it. */
    unreadBeforeId: missedId ?? anchor?.messageId,
    /** The number on the way to the end. */
    newCount: drawn.newCount ?? unreadCount,
    tell,
    /** The end also goes out of view without the reader, when pages are added to it. */
    isMovedByReader: () => place.current.movedBy !== undefined,
    goToEnd() {
      tell({ is: "sent" });
      // Until the newest messages are there, the reader sees the old place and none between.
      if (!isShown) list.current?.scrollToBottom();
      unreadWindow?.jumpToLatest(startMove());
    },
    /** The view stands at the message to which the reader has jumped. */
    reachMessage() {
      const { goal } = place.current;
      if (goal?.to === "message") setReached(goal);
    },
  };
}

const isElsewhere = ({ to }: Goal) => to === "message" || to === "leftPlace";

function findStart(threadId: string, hash: string): Goal {
  const { request } = useMessageJumpStore.getState();
  const messageId = MESSAGE_HASH.exec(hash)?.[1] ?? (request?.threadId === threadId && request.messageId);
  if (messageId) return { to: "message", messageId };
  const place = readLeftPlace(threadId);
  return place ? { to: "leftPlace", place } : { to: "unreadOrEnd" };
}

const toDrawn = (place: ReturnType<typeof openPlace>, newCount: number | null) => ({
  goal: place.goal,
  isOpen: place.isOpen,
  isAtEnd: place.isAtEnd,
  newCount,
  missedId: place.away?.missedId,
  isCatchingUp: isCatchingUp(place),
  staysUntil: staysUntil(place),
  isAway: place.away?.isBack === false,
});

/** What stands at the top of the view. */
function readPlace(
  list: VirtualListHandle | null,
  messages: readonly ThreadMessage[],
  dividedId: string | undefined,
): LeftPlace | null {
  const top = list?.getAnchor();
  const message = messages.find((message) =>
    top?.key === UNREAD_DIVIDER_KEY ? message.id === dividedId : messageKey(message) === top?.key,
  );
  if (!top || !message) return null;
  const offset = top.key === UNREAD_DIVIDER_KEY ? 0 : top.offsetWithinItem;
  return { messageId: message.id, createdAt: message.createdAt, offset };
}

/** False when there is no such row yet. */
function scrollToPlace(
  list: VirtualListHandle | null,
  messages: readonly ThreadMessage[],
  { messageId, createdAt, offset }: LeftPlace,
): boolean {
  const row = messages.find(({ id }) => id === messageId);
  // The message may have been deleted since.
  const nearest = row ?? messages.findLast((message) => message.createdAt <= createdAt);
  return Boolean(nearest && list?.scrollToItem(messageKey(nearest), "start", row && offset));
}
