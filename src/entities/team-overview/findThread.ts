import type { TeamOverviewSnapshot } from "./records";
import { findRow } from "./rows";

type Snapshot = Pick<TeamOverviewSnapshot, "chats" | "guest_threads" | "streams"> | null | undefined;

function findInStreams(snapshot: Snapshot, threadId: unknown) {
  for (const { unread_threads } of snapshot?.streams ?? []) {
    const thread = findRow(unread_threads, threadId);
    if (thread) return thread;
  }
  return undefined;
}

/** What the overview tells of a thread that the viewer has in his lists or hasn't read. */
export const findThread = (snapshot: Snapshot, threadId: unknown) =>
  findRow(snapshot?.chats, threadId) ??
  findRow(snapshot?.guest_threads, threadId) ??
  findInStreams(snapshot, threadId);

export const findThreadUnreadCount = (snapshot: Snapshot, threadId: unknown): number =>
  findThread(snapshot, threadId)?.unread_messages_count ?? 0;

export const findThreadLastReadMessageId = (snapshot: Snapshot, threadId: unknown): string | null =>
  findThread(snapshot, threadId)?.last_read_message_id ?? null;

/** Where to load messages from to begin with the first unread one. Guests get none. */
export const findThreadUnreadCursor = (snapshot: Snapshot, threadId: unknown): string | null =>
  (findRow(snapshot?.chats, threadId) ?? findInStreams(snapshot, threadId))?.unread_cursor ?? null;
