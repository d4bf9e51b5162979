import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findThreadUnreadCount } from "@/entities/threads/unreadAtOpen";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import { messageKey } from "./timelineItems";
import { useArrivals } from "./useArrivals";
import type { Opening } from "./useOpening";

const NONE: ReadonlySet<string> = new Set();

interface NewCountInputs {
  teamId: string | null;
  threadId: string;
  viewerId: string | null;
  messages: readonly ThreadMessageView[];
  hasNewer: boolean;
  isAtBottom: boolean;
  opening: Pick<Opening, "at" | "anchor" | "isBeingRead">;
}

/**
 * The number on the way to the end: how many messages of others have come since the end was in view. Where the
 * conversation opened away from it, what was unread counts too.
 */
export function useNewCount(inputs: NewCountInputs) {
  const { teamId, threadId, viewerId, messages, hasNewer, isAtBottom, opening } = inputs;
  /** Their keys. Null once some of them aren't loaded: until the end is reached, the service counts. */
  const [news, setNews] = useState<ReadonlySet<string> | null>(NONE);
  if (hasNewer && news) setNews(null);

  const add = (keys: Iterable<string>) => setNews((now) => now && new Set([...now, ...keys]));
  const arrived = useArrivals(messages, (keys) => {
    if (!isAtBottom) add(keys);
  });
  const countUnread = useEffectEvent(() => {
    const { at, anchor } = opening;
    if (!anchor || at === "unreadOrEnd" || isAtBottom) return;
    const index = messages.findIndex(({ id }) => id === anchor.messageId);
    if (index >= 0) add(messages.slice(index).map(messageKey));
  });
  // Before the view stands at its place, it counts as being at the end.
  // biome-ignore lint/correctness/useExhaustiveDependencies: they came before the conversation opened
  useEffect(() => {
    if (opening.isBeingRead) countUnread();
  }, [opening.anchor, opening.isBeingRead]);

  const selectUnreadCount = useCallback(
    (overview: TeamOverviewSnapshot) => findThreadUnreadCount(overview, threadId),
    [threadId],
  );
  const unreadCount = useTeamOverviewSelect(teamId, selectUnreadCount).data ?? 0;
  // Some may have been deleted again, or written by the reader himself on another device.
  const newCount = useMemo(() => {
    const isNew = (message: ThreadMessageView) =>
      news?.has(messageKey(message)) && !wireIdsEqual(message.author.id, viewerId);
    return news?.size ? messages.filter(isNew).length : 0;
  }, [messages, news, viewerId]);
  const isAtEnd = isAtBottom && !hasNewer;
  return {
    arrived,
    newCount: news || isAtEnd ? newCount : unreadCount,
    noteAtBottom(value: boolean) {
      if (value) setNews(hasNewer ? null : NONE);
      // What has just come may have pushed the end out of view.
      else add(arrived.current);
    },
  };
}
