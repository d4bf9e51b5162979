import type { QueryClient } from "@tanstack/react-query";
import { personalChatsCache } from "@/entities/chats/cache";
import type { ChatsPage } from "@/entities/chats/records";
import { tellConversation } from "@/entities/conversations/rows";
import { conversationKey } from "@/entities/drafts/store";
import { emitThreadUnreadSignal } from "@/entities/messages/unreadSignal";
import { isPersonalThreadKey } from "@/entities/personal-chats/threadKey";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import type { ConversationState } from "@/entities/team-overview/conversationState";
import type { ConversationPlace } from "@/entities/team-overview/conversations";
import {
  fillAbsentUnreadCounts,
  readUnreadCounts,
  type UnreadCount,
  type UnreadCounts,
} from "@/entities/team-overview/payloads";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow, rowsWithNews } from "@/entities/team-overview/rows";
import { isThreadOpen, markUnreadSuppressed, unmarkUnreadSuppressed } from "@/entities/threads/openThreads";
import { dismissThreadNotifications, getNotifiedThreads } from "@/features/notifications/presenter";
import { catchUpClosedThreads } from "@/features/thread-messages/catchUpClosedThreads";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { reportUnreadable, type UserTopic } from "./userTopic";

/** By workspace and topic. */
const newestFullLists = new Map<string, UnreadCounts>();

export function unreadCountsChanged(topic: UserTopic, payload: unknown): void {
  const { client, teamId, scope } = topic;
  const unread = readUnreadCounts(payload);
  if (!unread) {
    reportUnreadable(topic, "unread_counts");
    teamOverviewCache.invalidate(client, topic);
    personalChatsCache.invalidate(client, teamId);
    return;
  }
  const place = `${teamId}:${scope}`;
  if (unread.isFull) newestFullLists.set(place, unread);
  const { counts, shown } = teamOverviewCache.applyEvent(
    client,
    topic,
    () => showCounts(topic, unread),
    () => unread.isFull && newestFullLists.get(place) !== unread,
  );
  countRooms(topic, shown);
  if (unread.isFull && haveStreamReactionsChanged(teamId, unread.counts)) {
    teamOverviewCache.invalidate(client, topic);
  }
  for (const { threadId, count } of counts) if (count > 0) emitThreadUnreadSignal(threadId);
  void catchUpClosedThreads(client, teamId, unread);
  dismissReadNotifications(topic, unread, counts);
}

function showCounts(topic: UserTopic, unread: UnreadCounts) {
  const { client, teamId, scope } = topic;
  const counts = fillAbsentUnreadCounts(client, topic, unread, scope);
  const shown = suppressOpenThreadCounts(counts);
  // First: a stream loses the mentions that its threads had until now.
  applyToOverview(client, { teamId }, shown);
  for (const { threadId, streamId, mentions, reactions } of shown) {
    const state = withoutAbsent({ mentions, reactions });
    if (Object.keys(state).length === 0) continue;
    teamOverviewCache.patchConversationState(client, topic, { threadId, streamId }, state);
  }
  if (unread.isFull) clearUnnamedMarks(topic, unread.counts);
  return { counts, shown };
}

function dismissReadNotifications(
  { replay }: UserTopic,
  { isFull }: UnreadCounts,
  counts: readonly UnreadCount[],
): void {
  const idsWith = (isWanted: (count: number) => boolean) =>
    counts.filter(({ count }) => isWanted(count)).map(({ threadId }) => threadId);
  const unread = new Set(idsWith((count) => count > 0));
  // The overview shows an open thread as read before the service does, and so misses when that was read.
  const isRead = (id: string) => !unread.has(id) && !isPersonalThreadKey(id);
  const notified = isFull ? getNotifiedThreads().filter(isRead) : [];
  void dismissThreadNotifications([...idsWith((count) => count === 0), ...notified], { markRead: !replay });
}

function applyToOverview(
  client: QueryClient,
  team: { teamId: string },
  counts: readonly UnreadCount[],
): void {
  const guestIds = teamOverviewCache.readGuestThreadIds(client, team);
  const ofGuests = counts.filter(({ threadId }) => guestIds.has(threadId));
  const others = counts.filter(({ threadId }) => !guestIds.has(threadId));
  teamOverviewCache.applyGuestThreadUnreadPatch(client, team, ofGuests);
  // What was filled in as read has no stream, so it may be a thread as well as a chat.
  const ofThreads = others.filter(({ streamId, count }) => streamId !== null || count === 0);
  const { unknownThreads, unknownStreams } = teamOverviewCache.applyUnreadThreadsPatch(
    client,
    team,
    ofThreads,
  );
  const ofChats = others.flatMap(({ threadId, streamId, count }) =>
    streamId === null ? [{ chatId: threadId, count }] : [],
  );
  const { unknownChats } = teamOverviewCache.applyChatUnreadPatch(client, team, ofChats);
  if (unknownThreads + unknownStreams + unknownChats > 0) teamOverviewCache.invalidate(client, team);
}

/** The service doesn't know yet that the viewer is looking at these messages. */
function suppressOpenThreadCounts(counts: UnreadCount[]): UnreadCount[] {
  let isChanged = false;
  const shown = counts.map((entry) => {
    if (entry.count === 0 || !isThreadOpen(entry.threadId)) {
      unmarkUnreadSuppressed(entry.threadId);
      return entry;
    }
    markUnreadSuppressed(entry.threadId);
    isChanged = true;
    return { ...entry, count: 0, ...(entry.mentions !== undefined && { mentions: 0 }) };
  });
  return isChanged ? shown : counts;
}

/** Chats that the overview doesn't list. The service names all of them that have unread messages. */
function countRooms({ client, teamId }: UserTopic, counts: readonly UnreadCount[]): void {
  const rooms = readQueryData<ChatsPage>(client, personalChatsCache.keys.list(teamId))?.threads ?? [];
  const overview = readQueryData<TeamOverviewSnapshot>(client, teamOverviewCache.keys.snapshot({ teamId }));
  for (const { id } of rooms) {
    if (findRow(overview?.chats, id)) continue;
    const { count = 0, mentions, reactions } = counts.find(({ threadId }) => threadId === id) ?? {};
    const counted = withoutAbsent({ unread: count, mentions, reactions });
    tellConversation(conversationKey(teamId, id), { is: "counted", ...counted, isOpen: false });
  }
}

/** A full list also leaves out what has neither mentions nor reactions to see any more. */
function clearUnnamedMarks({ client, teamId, scope }: UserTopic, counts: readonly UnreadCount[]): void {
  const named = new Set(counts.map(({ threadId }) => threadId));
  const isStale = ({ id, state }: { id: string; state?: ConversationState }) =>
    Boolean(state?.mentions || state?.reactions) && !named.has(id);
  const snapshot = readQueryData<TeamOverviewSnapshot>(client, teamOverviewCache.keys.snapshot({ teamId }));
  const stale: ConversationPlace[] =
    scope === "chats"
      ? rowsWithNews(snapshot?.chats ?? [])
          .filter(isStale)
          .map(({ id }) => ({ threadId: id, streamId: null }))
      : (snapshot?.guestThreads ?? [])
          .filter(isStale)
          .map(({ id, streamId }) => ({ threadId: id, streamId }));
  for (const address of stale) {
    teamOverviewCache.patchConversationState(client, { teamId }, address, { mentions: 0, reactions: 0 });
  }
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
