import { useCallback } from "react";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useLoadMoreCascadeWatchdog, useLoadMoreCooldown } from "./loadMoreGuards";
import { messageKey } from "./timelineItems";
import type { ShownChat } from "./useShownChat";

/** Loads older and newer messages when the view comes near to the edge of those that are there. */
export function usePages(chat: ShownChat) {
  const { threadId, loaded, messages, unreadWindow, canLoadMore, isLoadingMore, onLoadMore } = chat;
  const { error } = loaded.older;
  const loadOlder = useStableCallback(() => {
    if (!onLoadMore || error || !tryAcquire()) return false;
    onLoadMore().catch(() => {});
    return true;
  });
  const tryAcquire = useLoadMoreCooldown({ isLoadingMore, onReplay: loadOlder });
  useLoadMoreCascadeWatchdog({
    threadId,
    firstVisibleKey: messages[0] && messageKey(messages[0]),
    messageCount: loaded.list.length,
    isLoadingMore,
    canLoadMore,
    onLoadMore,
  });
  // A new function makes the list ask again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: there may be something to load now
  const onStartReached = useCallback(() => loadOlder(), [loadOlder, canLoadMore, error]);
  const { loadNewer, isLoadingNewer, isLoadNewerError } = unreadWindow ?? {};
  const onEndReached = useCallback(() => {
    if (!isLoadingNewer && !isLoadNewerError) loadNewer?.().catch(() => {});
    // As long as the end is near, whatever became of this page.
    return false;
  }, [isLoadingNewer, isLoadNewerError, loadNewer]);
  return { onStartReached, onEndReached };
}
