import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from "react";
import { keepLeftPlace, type LeftPlace, readLeftPlace } from "@/features/thread-messages/leftPlaces";
import type { MessagesWindow } from "@/features/thread-messages/useThreadMessagePages";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { useComposer, useComposerState } from "@/widgets/composer/useComposer";
import { isMessageLikeItem, type TimelineItem, UNREAD_DIVIDER_KEY } from "./timelineItems";
import type { Opening } from "./useOpening";

interface ViewPlaceInputs {
  threadId: string;
  list: RefObject<VirtualListHandle | null>;
  items: readonly TimelineItem[];
  opening: Opening;
  isLoaded: boolean;
  isAtBottom: boolean;
  unreadWindow: Pick<MessagesWindow, "hasNewer" | "jumpToLatest"> | undefined;
  startMove: () => AbortSignal;
  /** Before the view goes to what was written. */
  onSent: () => void;
}

/**
 * Moves the view by itself: to the place where the conversation opens, and to the end when that is asked for. Keeps
 * the place of who leaves the conversation away from its end.
 * The reader comes first: tell `noteMove` whenever he moves it.
 */
export function useViewPlace(inputs: ViewPlaceInputs) {
  const { threadId, list, items, opening, isLoaded, isAtBottom, unreadWindow, startMove, onSent } = inputs;
  const { at, isShown } = opening;
  const hasNewer = unreadWindow?.hasNewer ?? false;
  const shouldScrollToBottom = useComposerState((composer) => composer.shouldScrollToBottom);
  const { setShouldScrollToBottom } = useComposer().actions;
  const place = useRef({
    isMoved: false,
    isScrolled: false,
    isOpened: false,
    /** The end was asked for, and is still being loaded. */
    awaitsEnd: false,
  }).current;

  const openAtEnd = useEffectEvent(() => {
    if (at === "unreadOrEnd" && !hasNewer) list.current?.scrollToBottom();
  });
  const isEmpty = items.length === 0;
  // In a tab that nobody looks at yet, the list follows nothing.
  useLayoutEffect(() => {
    if (!isEmpty) openAtEnd();
  }, [isEmpty]);

  const goToUnread = useEffectEvent(() => {
    // However late it is: what lies between would count as read, and nobody has seen it.
    if (place.isMoved && !isAtBottom) place.isOpened = true;
    if (place.isOpened || !list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) return;
    list.current.releaseBottomPin();
    place.isOpened = true;
    place.awaitsEnd = false;
  });
  const opensAtUnread = at === "unreadOrEnd" && Boolean(opening.anchor);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the items say when the divider can be there
  useLayoutEffect(() => {
    if (opensAtUnread) goToUnread();
  }, [opensAtUnread, items]);

  const goToEnd = () => {
    place.awaitsEnd = hasNewer;
    // Until the newest messages are there, the reader sees the old place and none between.
    if (!hasNewer || !isShown) list.current?.scrollToBottom();
  };
  const jumpToEnd = () => {
    // Wherever the conversation was about to open
    place.isOpened = true;
    opening.reach("end");
    goToEnd();
    unreadWindow?.jumpToLatest(startMove());
  };
  const followSent = useEffectEvent(() => {
    setShouldScrollToBottom(false);
    onSent();
    jumpToEnd();
  });
  useLayoutEffect(() => {
    if (shouldScrollToBottom) followSent();
  }, [shouldScrollToBottom]);
  useLayoutEffect(() => {
    if (hasNewer || !place.awaitsEnd) return;
    place.awaitsEnd = false;
    list.current?.scrollToBottom();
  }, [list, place, hasNewer]);

  const notePress = () => {
    place.isMoved = true;
    place.awaitsEnd = false;
  };
  const noteJump = () => {
    notePress();
    place.isScrolled = false;
  };
  const noteMove = () => {
    notePress();
    place.isScrolled = true;
  };
  const openAsUsual = () => {
    opening.openAsUsual();
    goToEnd();
  };

  const goToLeftPlace = useEffectEvent(() => {
    const left = readLeftPlace(threadId);
    if (left && scrollToPlace(list.current, items, left)) {
      noteMove();
      opening.reach();
    } else if (isLoaded) openAsUsual();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the items say when the row can be there
  useLayoutEffect(() => {
    if (at === "leftPlace") goToLeftPlace();
  }, [at, isLoaded, items]);
  const leave = useStableCallback(() => {
    if (!isShown) return;
    // A jump that the reader asked for leaves no place to come back to.
    const isInside = place.isScrolled && !place.awaitsEnd && (hasNewer || !isAtBottom);
    keepLeftPlace(threadId, isInside ? readPlace(list.current, items) : null);
  });
  useLayoutEffect(() => leave, [leave]);

  return {
    jumpToEnd,
    openAsUsual,
    /** The end also goes out of view without the reader, when pages are added to it. */
    isMovedByReader: () => place.isMoved,
    noteMove,
    noteJump,
    /** On a message, which moves nothing. */
    notePress,
  };
}

/** What stands at the top of the view. */
function readPlace(list: VirtualListHandle | null, items: readonly TimelineItem[]): LeftPlace | null {
  const top = list?.getAnchor();
  const start = items.findIndex(({ key }) => key === top?.key);
  const item = start < 0 ? undefined : items.slice(start).find(isMessageLikeItem);
  if (!top || !item) return null;
  const { id: messageId, createdAt } = item.message;
  return { messageId, createdAt, offset: item.key === top.key ? top.offsetWithinItem : 0 };
}

/** False when there is no such row yet. */
function scrollToPlace(
  list: VirtualListHandle | null,
  items: readonly TimelineItem[],
  { messageId, createdAt, offset }: LeftPlace,
): boolean {
  const rows = items.filter(isMessageLikeItem);
  const row = rows.find(({ message }) => message.id === messageId);
  // It may have been deleted since.
  const nearest = row ?? rows.findLast(({ message }) => message.createdAt <= createdAt);
  return Boolean(nearest && list?.scrollToItem(nearest.key, "start", row && offset));
}
