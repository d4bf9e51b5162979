import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";

/**
 * How much a thread had unread when it was opened. The overview forgets it at once, because the thread is open, while
 * the timeline still has to find the first unread message.
 */
const LIFETIME_MS = 120_000;

const remembered = new Map<string, { count: number; at: number }>();

export function rememberOpenUnreadCount(threadId: string | number, count: number): void {
  if (count > 0) remembered.set(String(threadId), { count, at: Date.now() });
}

export function readOpenUnreadCount(threadId: string | number): number {
  const entry = remembered.get(String(threadId));
  if (entry && Date.now() - entry.at <= LIFETIME_MS) return entry.count;
  forgetOpenUnreadCount(threadId);
  return 0;
}

export function forgetOpenUnreadCount(threadId: string | number): void {
  remembered.delete(String(threadId));
}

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
