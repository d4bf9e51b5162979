import { asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  flag,
  id,
  memberId,
  number,
  type Parsed,
  record,
  wholeListOf,
} from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { count } from "./conversationState";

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

/** These events tell no more than that the lists have changed. */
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

export type UnreadCount = Parsed<typeof readUnreadCount>;
const readUnreadCount = record({
  threadId: id("thread_id"),
  /** Null for a chat. */
  streamId: id("stream_id").orNull,
  count: count("count"),
  mentions: count("mentions_count").optional,
  reactions: count("reactions_count").optional,
});

/** Null as soon as one entry is broken: an incomplete list would mark the rest as read. */
export type UnreadCounts = Parsed<typeof readUnreadCounts>;
export const readUnreadCounts = record({
  counts: wholeListOf(readUnreadCount)("counts"),
  /** What is not named has nothing unread. */
  isFull: flag("full").or(false),
});

export const readStreamMemberRemoved = record({
  streamId: id("stream_id"),
  userId: memberId("user_id"),
  removedBy: memberId("removed_by").orNull,
});

export const readThreadIdList = (payload: unknown): string[] =>
  parseList(asRecord(payload)?.thread_ids, normalizeWireId);

export const readStreamUnreadUpdate = record({
  streamId: id("stream_id"),
  unread: number("unread_messages_count"),
});

export const readRemovedMessage = record({
  threadId: id("thread_id"),
  messageId: exactId("id", "message_id"),
  streamId: id("stream_id").orNull,
});

const readMention = record({ threadId: id("thread_id", "id"), reason: filledText("mention_reason").orNull });

/** Null when the "mention" only says that the viewer was taken out of the thread. */
export function readMentionedThreadId(payload: unknown): string | null {
  const mention = readMention(payload);
  return mention?.reason?.toUpperCase() === "THREAD_USER_REMOVED" ? null : (mention?.threadId ?? null);
}

export function readStreamIdFromTopic(topic: string): string | null {
  return /team:stream:([^:]+)/.exec(topic)?.[1] ?? null;
}
