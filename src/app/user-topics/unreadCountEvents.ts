import { teamChatsCache } from "@/entities/chats/cache";
import { emitThreadUnreadSignal } from "@/entities/messages/unreadSignal";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { tellUnreadCounts } from "@/entities/team-overview/counts";
import { readUnreadCounts, type UnreadCount, type UnreadCounts } from "@/entities/team-overview/payloads";
import { dismissThreadNotifications, getNotifiedThreads } from "@/features/notifications/presenter";
import { catchUpClosedThreads } from "@/features/thread-messages/catchUpClosedThreads";
import { reportUnreadable, type UserTopic } from "./userTopic";

export function unreadCountsChanged(topic: UserTopic, payload: unknown): void {
  const { client, teamId, scope } = topic;
  const unread = readUnreadCounts(payload);
  if (!unread) {
    reportUnreadable(topic, "unread_counts");
    teamOverviewCache.refetchSoon(client, topic);
    teamChatsCache.refetchSoon(client, teamId);
    return;
  }
  const { counts, isNamed } = tellUnreadCounts(client, topic, unread, scope);
  const haveReactionsChanged = unread.isFull && haveStreamReactionsChanged(teamId, unread.counts);
  if (!isNamed || haveReactionsChanged) teamOverviewCache.refetchSoon(client, topic);
  for (const { threadId, count } of counts) if (count > 0) emitThreadUnreadSignal(threadId);
  void catchUpClosedThreads(client, teamId, unread);
  dismissReadNotifications(topic, unread, counts);
}

function dismissReadNotifications(
  { teamId, replay }: UserTopic,
  { isFull }: UnreadCounts,
  counts: readonly UnreadCount[],
): void {
  const idsWith = (isWanted: (count: number) => boolean) =>
    counts.filter(({ count }) => isWanted(count)).map(({ threadId }) => threadId);
  const unread = new Set(idsWith((count) => count > 0));
  // An open thread shows as read before the service knows, and so misses when that was read.
  const notified = isFull ? getNotifiedThreads(teamId).filter((id) => !unread.has(id)) : [];
  void dismissThreadNotifications([...idsWith((count) => count === 0), ...notified], { markRead: !replay });
}

const lastReactions = new Map<string, string>();

/** A stream shows the reactions in all its threads, and only the service can add them up. */
function haveStreamReactionsChanged(teamId: string, counts: readonly UnreadCount[]): boolean {
  const reactions = counts
    .flatMap(({ threadId, streamId, reactions }) => (streamId && reactions ? `${threadId}:${reactions}` : []))
    .join();
  const last = lastReactions.get(teamId);
  lastReactions.set(teamId, reactions);
  return last !== undefined && last !== reactions;
}
