import { useEffect, useRef, useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { Goal } from "./readingPlace";
import type { UnreadStart } from "./unreadStart";
import type { ReadState } from "./useReadState";
import type { ShownChat } from "./useShownChat";

/**
 * Loads what it takes to reach the first unread message, while the view must go there: the page in which it is, or where
 * the service has no such pages, one after the other.
 */
export function useUnreadSearch(
  { loaded, viewerId, unreadWindow, startMove, onLoadMore }: ShownChat,
  goal: Goal | null,
  { readUpTo, cursor, unreadCount }: ReadState,
  isCurrent: boolean,
  look: () => UnreadStart,
) {
  const isSought = goal?.to === "unread";
  const [isSearching, setSearching] = useState(false);
  /** For this goal the service was asked for that page. */
  const [asked, setAsked] = useState<{ goal: Goal; startsUnread: boolean } | null>(null);
  const isAsked = isSought && asked?.goal === goal;
  /** What was there when more was asked for the last time. */
  const searched = useRef<readonly ThreadMessage[]>(null);
  const hasFailed = loaded.older.error !== null || unreadWindow?.isLoadNewerError === true;

  const openUnread = async (signal: AbortSignal) => {
    const { openAround, openAtUnread } = unreadWindow ?? {};
    if (readUpTo !== null && (await openAround?.(readUpTo, signal)) === "opened") return "around";
    const isOpened = !signal.aborted && cursor !== null && (await openAtUnread?.(cursor, signal));
    return isOpened ? "startsUnread" : null;
  };
  const search = useStableCallback(async () => {
    if (!isSought || !isCurrent || isSearching || hasFailed) return;
    const start = look();
    if ((start !== "older" && start !== "newer") || (isAsked && searched.current === loaded.list)) return;
    searched.current = loaded.list;
    setSearching(true);
    const signal = startMove();
    const opened = isAsked ? null : await openUnread(signal);
    if (!isAsked) setAsked({ goal, startsUnread: opened === "startsUnread" });
    if (!opened && !signal.aborted)
      await (start === "older" ? onLoadMore : unreadWindow?.loadNewer)?.().catch(() => {});
    setSearching(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these can tell where to look
  useEffect(
    () => void search(),
    [search, goal, loaded.list, viewerId, isCurrent, isSearching, hasFailed, unreadCount, readUpTo],
  );

  return {
    /** The page with the first unread message is on its way. */
    isOpening: isSearching && !isAsked,
    /** What is loaded begins with it. */
    startsUnread: isAsked && asked.startsUnread,
  };
}
