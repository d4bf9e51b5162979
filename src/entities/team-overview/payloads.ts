import type { QueryClient } from "@tanstack/react-query";
import {
  asFilledText,
  asNumber,
  asRecord,
  asText,
  isObject,
  parseList,
  withoutAbsent,
} from "@/shared/lib/wire/fields";
import { firstWireIdOf, normalizeWireId } from "@/shared/lib/wire/wireId";
import { teamOverviewCache } from "./cache";
import { readCount } from "./conversationState";

/** What the two topics of the signed-in user, `team:user` and `chats:user`, say about the sidebar. */
export const USER_CHANNEL_EVENTS = {
  unreadCounts: "unread_counts",
  messageAdded: "user_thread_message_added",
  messageUpdated: "user_thread_message_updated",
  messageRemoved: "user_thread_message_removed",
  messageRead: "message_read",
  joinedThread: "user_thread_added",
  leftThread: "user_thread_removed",
  threadUpdated: "thread_updated",
  chatUpdated: "chat_thread_updated",
  threadUserAdded: "thread_user_added",
  chatUserAdded: "chat_thread_user_added",
  threadUserRemoved: "thread_user_removed",
  chatUserRemoved: "chat_thread_user_removed",
  threadCreated: "thread_created",
  threadRemoved: "thread_removed",
  chatConverted: "chat_converted",
  guestThreadAdded: "guest_thread_added",
  guestThreadUpdated: "guest_thread_updated",
  guestThreadRemoved: "guest_thread_removed",
  guestThreadsCollapsed: "guest_threads_collapsed",
  itemPinUpdated: "item_pin_updated",
  pinsReordered: "pins_reordered",
  threadPinUpdated: "thread_pin_updated",
  mentioned: "thread_user_mentioned",
  streamUpdated: "stream_updated",
  streamMemberRemoved: "stream_member_removed",
  toastNotification: "toast_notification",
} as const;

/** They tell no more than that the lists have changed. */
export const LIST_ONLY_EVENTS: ReadonlySet<string> = new Set([
  "chat_thread_added",
  "chat_thread_removed",
  "thread_added",
  "message_added",
  "chat_message_added",
]);

export const FOLDER_EVENTS = [
  "folder_created",
  "folder_updated",
  "folder_deleted",
  "folder_item_added",
  "folder_item_removed",
  "folders_reordered",
] as const;

/** Also those of a newer service, which the client can answer only by loading the folders again. */
export const isFolderEvent = (name: string): boolean => name.startsWith("folder");

/** Messages of threads that never become a preview: what they tell has changed the list of threads itself. */
export const PREVIEW_SILENT_MESSAGE_TYPES: ReadonlySet<string> = new Set([
  "thread_stream_removed",
  "thread_stream_updated",
]);

/** Messages to look through for a chat's preview after its last message was removed. */
export const PREVIEW_RECOVERY_LIMIT = 20;

export interface UnreadCount {
  threadId: string;
  /** Null for a chat. */
  streamId: string | null;
  count: number;
  mentions?: number;
  reactions?: number;
}

export interface UnreadCounts {
  counts: UnreadCount[];
  /** What is not named has nothing unread. */
  isFull: boolean;
}

/** Null as soon as one entry is broken: an incomplete list would mark the rest as read. */
export function readUnreadCounts(payload: unknown): UnreadCounts | null {
  const wire = asRecord(payload);
  if (!wire || !Array.isArray(wire.counts)) return null;
  const counts = parseList(wire.counts, readUnreadCount);
  return counts.length === wire.counts.length ? { counts, isFull: wire.full === true } : null;
}

/** A full list leaves out what has been read meanwhile. */
export function fillAbsentUnreadCounts(
  client: QueryClient,
  team: { teamId: string },
  { counts, isFull }: UnreadCounts,
  scope: "chats" | "streams",
): UnreadCount[] {
  if (!isFull) return counts;
  const known = new Set(counts.map(({ threadId }) => threadId));
  const read = teamOverviewCache.listUnreadAbsentFromSnapshot(client, team, known, scope);
  return [...counts, ...read.map((threadId) => ({ threadId, streamId: null, count: 0 }))];
}

function readUnreadCount(value: unknown): UnreadCount | null {
  const wire = asRecord(value);
  const threadId = normalizeWireId(wire?.thread_id);
  const count = readCount(wire?.count);
  if (!wire || !threadId || count === undefined) return null;
  return withoutAbsent({
    threadId,
    streamId: normalizeWireId(wire.stream_id),
    count,
    mentions: readCount(wire.mentions_count),
    reactions: readCount(wire.reactions_count),
  });
}

export function readStreamMemberRemoved(
  payload: unknown,
): { streamId: string; userId: string; removedBy: string | null } | null {
  const wire = asRecord(payload);
  const streamId = normalizeWireId(wire?.stream_id);
  const userId = normalizeWireId(wire?.user_id);
  return streamId && userId ? { streamId, userId, removedBy: normalizeWireId(wire?.removed_by) } : null;
}

export function readThreadIdList(payload: unknown): string[] {
  return parseList(asRecord(payload)?.thread_ids, normalizeWireId);
}

export function readStreamUnreadUpdate(payload: unknown): { streamId: string; unread: number } | null {
  const wire = asRecord(payload);
  const streamId = normalizeWireId(wire?.stream_id);
  const unread = asNumber(wire?.unread_messages_count);
  return streamId && unread !== null ? { streamId, unread } : null;
}

export function readRemovedMessage(
  payload: unknown,
): { threadId: string; messageId: string; streamId: string | null } | null {
  const wire = asRecord(payload);
  const threadId = normalizeWireId(wire?.thread_id);
  const messageId = asText(wire?.id) || asText(wire?.message_id);
  return threadId && messageId ? { threadId, messageId, streamId: normalizeWireId(wire?.stream_id) } : null;
}

/** Null when the "mention" only says that the viewer was taken out of the thread. */
export function readMentionedThreadId(payload: unknown): string | null {
  if (!isObject(payload)) return null;
  const reason = asFilledText(payload.mention_reason)?.toUpperCase();
  return reason === "THREAD_USER_REMOVED" ? null : firstWireIdOf(payload, "thread_id", "id");
}

export function readStreamIdFromTopic(topic: string): string | null {
  return /team:stream:([^:]+)/.exec(topic)?.[1] ?? null;
}
