/*
 * Cuts the messages that a person may see in a thread into pages, with text cursors that lead to
 * the neighbouring pages. readCursor turns a cursor into a PageStart, readPage takes the list from
 * choose and slices it, and writeCursor makes the cursors for the way on. Positions are sequences,
 * not indices, so adding or deleting messages between two requests doesn't shift a page. The list
 * must rise by sequence, because countUpTo searches it by halves.
 */
import { countUpTo } from "./messageLog.ts";
import type { Message, Thread } from "./records.ts";
import { visibleMessages } from "./rights.ts";
import { lastRead } from "./states.ts";
import { isMentioned } from "./unread.ts";
import type { World } from "./world.ts";

/** Where a page begins: at the newest message, or on one side of a sequence. */
export interface PageStart {
  direction: "older" | "newer";
  /**
   * Exclusive in both directions: the message with this sequence is not on the page itself.
   */
  sequence: number;
  only: string | null;
}

export interface MessagePage {
  /** Older pages newest first, newer pages oldest first. */
  messages: Message[];
  next: string | null;
  /** The way back; only on pages that don't begin at the newest message. */
  previous?: string | null;
}

export function readCursor(cursor: string): PageStart | null {
  const [, direction, sequence, only] = /^(older|newer)\.(\d+)(?:\.(\w+))?$/.exec(cursor) ?? [];
  // Tests the matched string, not the number, so a sequence of "0" is accepted.
  if (!sequence) return null;
  return {
    direction: direction === "older" ? "older" : "newer",
    sequence: Number(sequence),
    only: only ?? null,
  };
}

const writeCursor = ({ direction, sequence, only }: PageStart) =>
  `${direction}.${sequence}${only ? `.${only}` : ""}`;

export const newerThan = (sequence: number) => writeCursor({ direction: "newer", sequence, only: null });

function choose(world: World, thread: Thread, userId: string, only: string | null): readonly Message[] {
  const messages = visibleMessages(world, thread, userId);
  if (only === "unread_mentions") {
    const read = lastRead(thread, userId);
    return messages.filter((message) => message.sequence > read && isMentioned(message, userId));
  }
  if (only !== "unread_reactions") return messages;
  const unseen = thread.states.get(userId)?.unseenReactions;
  return messages.filter(({ id }) => unseen?.has(id));
}

export function readPage(
  world: World,
  thread: Thread,
  userId: string,
  start: PageStart,
  limit: number,
): MessagePage {
  const messages = choose(world, thread, userId, start.only);
  const { direction, sequence, only } = start;
  if (direction === "older") {
    // With sequence 57, the messages up to 56 are counted; if that makes 50 and the limit is 20,
    // the page holds indices 49 down to 30.
    const end = countUpTo(messages, sequence - 1);
    const page = messages.slice(Math.max(end - limit, 0), end).reverse();
    const oldest = page.at(-1);
    const hasMore = end > limit && oldest;
    return {
      messages: page,
      next: hasMore ? writeCursor({ direction, sequence: oldest.sequence, only }) : null,
    };
  }
  const begin = countUpTo(messages, sequence);
  const page = messages.slice(begin, begin + limit);
  const newest = page.at(-1);
  const hasMore = newest && begin + limit < messages.length;
  // The way back adds one because older pages exclude their sequence: from newer.40 it is
  // older.41, which still contains message 40.
  return {
    messages: page,
    next: hasMore ? writeCursor({ direction, sequence: newest.sequence, only }) : null,
    previous: begin > 0 ? writeCursor({ direction: "older", sequence: sequence + 1, only }) : null,
  };
}

/** A window with the message in its middle, newest first. */
export function readAround(
  world: World,
  thread: Thread,
  userId: string,
  anchor: Message,
  limit: number,
): MessagePage {
  const messages = visibleMessages(world, thread, userId);
  const at = countUpTo(messages, anchor.sequence) - 1;
  // With 100 messages and a limit of 20, an anchor at index 50 begins the page at 40; index 95 is
  // held to 80 and index 3 to 0, so the page stays full near both ends.
  const begin = Math.max(Math.min(at - Math.floor(limit / 2), messages.length - limit), 0);
  const page = messages.slice(begin, begin + limit);
  // Has to come before reverse(), which turns the page round in place and would swap the two ends.
  const [oldest, newest] = [page[0], page.at(-1)];
  const cursor = (direction: PageStart["direction"], message: Message | undefined) =>
    message ? writeCursor({ direction, sequence: message.sequence, only: null }) : null;
  return {
    messages: page.reverse(),
    next: begin > 0 ? cursor("older", oldest) : null,
    previous: begin + limit < messages.length ? cursor("newer", newest) : null,
  };
}
