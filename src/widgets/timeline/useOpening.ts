import { type RefObject, useEffectEvent, useLayoutEffect, useState } from "react";
import { useLocation } from "react-router";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { keepLeftPlace, readLeftPlace } from "@/features/thread-messages/leftPlaces";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { isMessageLikeItem, type TimelineItem } from "./timelineItems";
import { MESSAGE_HASH } from "./useMessageJump";

/**
 * A conversation opens at the message that was asked for, or where the reader has left it, or else at its unread
 * messages or its end. Nothing is shown before the view stands there.
 */
export function useOpening(threadId: string) {
  const { hash } = useLocation();
  const [at, setAt] = useState<"message" | "leftPlace" | "unreadOrEnd">(() => {
    const { request } = useMessageJumpStore.getState();
    if (MESSAGE_HASH.test(hash) || wireIdsEqual(request?.threadId, threadId)) return "message";
    return readLeftPlace(threadId) ? "leftPlace" : "unreadOrEnd";
  });
  const [isReached, setReached] = useState(false);
  return {
    at,
    isReached,
    reach: () => setReached(true),
    /** The other places are gone. */
    openAsUsual: () => setAt("unreadOrEnd"),
  };
}

interface LeftPlaceInputs {
  threadId: string;
  list: RefObject<VirtualListHandle | null>;
  items: readonly TimelineItem[];
  isLoaded: boolean;
  /** The conversation opens there. */
  isWanted: boolean;
  onReach: () => void;
  onMissing: () => void;
  /** Null: it has not been shown. */
  isLeftInside: () => boolean | null;
}

/** Keeps the place of who leaves the conversation away from its end, and leads back to it. */
export function useLeftPlace({
  threadId,
  list,
  items,
  isLoaded,
  isWanted,
  onReach,
  onMissing,
  isLeftInside,
}: LeftPlaceInputs): void {
  const comeBack = useEffectEvent(() => {
    const place = readLeftPlace(threadId);
    const rows = items.filter(isMessageLikeItem);
    const row = place && rows.find(({ message }) => message.id === place.messageId);
    // It may have been deleted since.
    const nearest = row ?? rows.findLast(({ message }) => place && message.createdAt <= place.createdAt);
    if (nearest && list.current?.scrollToItem(nearest.key, "start", row && place?.offset)) onReach();
    else if (isLoaded) onMissing();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the items say when the row can be there
  useLayoutEffect(() => {
    if (isWanted) comeBack();
  }, [isWanted, isLoaded, items]);

  const keep = useStableCallback(() => {
    const isInside = isLeftInside();
    if (isInside === null) return;
    const top = isInside && list.current?.getAnchor();
    const start = items.findIndex(({ key }) => top && key === top.key);
    const item = start < 0 ? undefined : items.slice(start).find(isMessageLikeItem);
    if (!top || !item) return keepLeftPlace(threadId, null);
    const { id: messageId, createdAt } = item.message;
    keepLeftPlace(threadId, {
      messageId,
      createdAt,
      offset: item.key === top.key ? top.offsetWithinItem : 0,
    });
  });
  useLayoutEffect(() => keep, [keep]);
}
