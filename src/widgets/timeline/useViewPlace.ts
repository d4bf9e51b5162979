import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useThreadActions, useThreadState } from "@/features/conversation/threadContexts";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { type TimelineItem, UNREAD_DIVIDER_KEY } from "./timelineItems";

/** After this the reader has settled where the conversation opened. */
const UNREAD_OPEN_WINDOW_MS = 8000;

interface ViewPlaceInputs {
  list: RefObject<VirtualListHandle | null>;
  items: readonly TimelineItem[];
  /** There are unread messages, and it is certain where they begin. */
  hasUnread: boolean;
  isAtBottom: boolean;
  /** The newest messages aren't among the loaded ones. */
  hasNewer: boolean;
}

/**
 * Moves the view by itself: to the unread messages when the conversation opens, and to the end when that is asked for.
 * The reader comes first: tell `noteMove` whenever he moves it.
 */
export function useViewPlace({ list, items, hasUnread, isAtBottom, hasNewer }: ViewPlaceInputs) {
  const { shouldScrollToBottom } = useThreadState();
  const { setShouldScrollToBottom } = useThreadActions();
  const [openedAt] = useState(Date.now);
  const place = useRef({
    isMoved: false,
    isOpened: false,
    /** The request for the end that every conversation makes with its first messages is still to come. */
    expectsFirstRequest: true,
    standsAtUnread: false,
    /** The end was asked for, and is still being loaded. */
    awaitsEnd: false,
  }).current;

  const open = useEffectEvent(() => {
    const isTooLate = Date.now() - openedAt > UNREAD_OPEN_WINDOW_MS || (place.isMoved && !isAtBottom);
    if (isTooLate) place.isOpened = true;
    if (place.isOpened || !list.current?.scrollToItem(UNREAD_DIVIDER_KEY, "start")) return;
    list.current.releaseBottomPin();
    place.isOpened = true;
    place.standsAtUnread = true;
    place.awaitsEnd = false;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the items say when the divider can be there
  useLayoutEffect(() => {
    if (hasUnread) open();
  }, [hasUnread, items]);

  const goToEnd = () => {
    place.awaitsEnd = hasNewer;
    list.current?.scrollToBottom();
  };
  const answerRequest = useEffectEvent(() => {
    const staysAtUnread = place.standsAtUnread && place.expectsFirstRequest;
    place.expectsFirstRequest = false;
    setShouldScrollToBottom(false);
    if (!staysAtUnread) goToEnd();
  });
  useLayoutEffect(() => {
    if (shouldScrollToBottom) answerRequest();
  }, [shouldScrollToBottom]);
  useLayoutEffect(() => {
    if (hasNewer || !place.awaitsEnd) return;
    place.awaitsEnd = false;
    list.current?.scrollToBottom();
  }, [list, place, hasNewer]);

  return {
    goToEnd,
    /** The end also goes out of view without the reader, when pages are added to it. */
    isMovedByReader: () => place.isMoved,
    noteMove() {
      place.isMoved = true;
      place.awaitsEnd = false;
    },
  };
}
