import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useThreadActions, useThreadState } from "@/features/conversation/threadContexts";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { type TimelineItem, UNREAD_DIVIDER_KEY } from "./timelineItems";

interface ViewPlaceInputs {
  list: RefObject<VirtualListHandle | null>;
  items: readonly TimelineItem[];
  /** There are unread messages, and it is certain where they begin. */
  hasUnread: boolean;
  /** The conversation opens at a place that has nothing to do with them. */
  opensElsewhere: boolean;
  isShown: boolean;
  isAtBottom: boolean;
  /** The newest messages aren't among the loaded ones. */
  hasNewer: boolean;
  /** The reader wants to be at the end, wherever the conversation was about to open. */
  onEndWanted: () => void;
}

/**
 * Moves the view by itself: to the unread messages when the conversation opens, and to the end when that is asked for.
 * The reader comes first: tell `noteMove` whenever he moves it.
 */
export function useViewPlace({
  list,
  items,
  hasUnread,
  opensElsewhere,
  isShown,
  isAtBottom,
  hasNewer,
  onEndWanted,
}: ViewPlaceInputs) {
  const { shouldScrollToBottom } = useThreadState();
  const { setShouldScrollToBottom } = useThreadActions();
  const place = useRef({
    isMoved: false,
    isScrolled: false,
    isOpened: false,
    /** The request for the end that every conversation makes with its first messages is still to come. */
    expectsFirstRequest: true,
    standsAtUnread: false,
    /** The end was asked for, and is still being loaded. */
    awaitsEnd: false,
  }).current;

  const open = useEffectEvent(() => {
    // However late it is: what lies between would count as read, and nobody has seen it.
    if (place.isMoved && !isAtBottom) place.isOpened = true;
    if (place.isOpened || !list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) return;
    list.current.releaseBottomPin();
    place.isOpened = true;
    place.standsAtUnread = true;
    place.awaitsEnd = false;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the items say when the divider can be there
  useLayoutEffect(() => {
    if (hasUnread && !opensElsewhere) open();
  }, [hasUnread, opensElsewhere, items]);

  const goToEnd = () => {
    place.awaitsEnd = hasNewer;
    // Until the newest messages are there, the reader sees the old place and none between.
    if (!hasNewer || !isShown) list.current?.scrollToBottom();
  };
  const answerRequest = useEffectEvent(() => {
    const isFirst = place.expectsFirstRequest;
    place.expectsFirstRequest = false;
    setShouldScrollToBottom(false);
    if (isFirst && (place.standsAtUnread || opensElsewhere)) return;
    goToEnd();
    if (isFirst) return;
    place.isOpened = true;
    onEndWanted();
  });
  useLayoutEffect(() => {
    if (shouldScrollToBottom) answerRequest();
  }, [shouldScrollToBottom]);
  useLayoutEffect(() => {
    if (hasNewer || !place.awaitsEnd) return;
    place.awaitsEnd = false;
    list.current?.scrollToBottom();
  }, [list, place, hasNewer]);

  const noteJump = () => {
    place.isMoved = true;
    place.awaitsEnd = false;
  };

  return {
    goToEnd,
    isEndAwaited: () => place.awaitsEnd,
    /** The end also goes out of view without the reader, when pages are added to it. */
    isMovedByReader: () => place.isMoved,
    /** A jump that he asked for leaves no place to come back to. */
    isScrolledByReader: () => place.isScrolled,
    noteMove() {
      noteJump();
      place.isScrolled = true;
    },
    noteJump,
  };
}
