import type { Message, Stream, Thread } from "../records.ts";
import { seesMessage, seesThreadOfStream, visibleMessages } from "../rights.ts";
import { lastRead, threadState } from "../states.ts";
import { announceMessages, userTopic } from "../topics.ts";
import { threadsOfStream, unreadOf } from "../unread.ts";
import { readOutboxMaxId } from "../views/places.ts";
import type { World } from "../world.ts";
import { streamIdFor, tellUnread } from "./messageEvents.ts";
import { markUnread } from "./places.ts";
import { withdrawPushes } from "./pushes.ts";

/** Event payloads name at most so many messages. */
const IDS_PER_EVENT = 1000;

/**
 * Somebody has read up to this sequence; returns how many messages that were new to him. With the ids of those that
 * were on his screen, reactions to his other messages stay new.
 */
export function readThread(
  world: World,
  thread: Thread,
  userId: string,
  upTo = thread.log.head,
  seenIds?: readonly string[],
): number {
  const before = lastRead(thread, userId);
  const state = threadState(thread, userId);
  const readDate = world.clock.now();
  const hadReactions = state.unseenReactions.size > 0;
  for (const id of state.unseenReactions) {
    const isSeen = seenIds ? seenIds.includes(id) : (thread.log.get(id)?.sequence ?? 0) <= upTo;
    if (isSeen) state.unseenReactions.delete(id);
  }
  if (state.markedUnread) markUnread(world, { thread }, userId, false);
  if (upTo <= before) {
    if (hadReactions) tellUnread(world, thread, userId);
    return 0;
  }
  const unreadBefore = unreadOf(world, thread, userId).count;
  const read = visibleMessages(world, thread, userId).filter(
    ({ sequence, author }) => sequence > before && sequence <= upTo && author?.id !== userId,
  );
  const authors = new Set(read.flatMap(({ author }) => (author?.kind === "user" ? author.id : [])));
  const newestRead = () => new Map([...authors].map((id) => [id, readOutboxMaxId(world, thread, id)]));
  const readBefore = newestRead();
  state.reads.push({ sequence: upTo, at: readDate });
  tellRead(world, thread, userId, read, readDate);
  withdrawPushes(world, thread, read, userId);
  tellUnread(world, thread, userId);
  tellChatRead(world, thread, userId, read);
  // In a dialog it counts what people outside have read.
  if (thread.outside) return unreadBefore - unreadOf(world, thread, userId).count;
  for (const [author, outbox] of newestRead()) {
    if (outbox === readBefore.get(author)) continue;
    const streamId = streamIdFor(world, thread, author);
    world.publisher.tell(author, userTopic(thread), "read_outbox_updated", {
      thread_id: thread.id,
      ...(streamId ? { stream_id: streamId } : {}),
      read_outbox_max_id: outbox,
    });
  }
  return unreadBefore - unreadOf(world, thread, userId).count;
}

function tellRead(world: World, thread: Thread, userId: string, read: Message[], readDate: number): void {
  const userName = world.people.get(userId)?.name ?? "";
  for (let start = 0; start < read.length; start += IDS_PER_EVENT) {
    const some = read.slice(start, start + IDS_PER_EVENT);
    const ids = some.map(({ id }) => id);
    const payload = { thread_id: thread.id, message_ids: ids, user_id: userId, user_name: userName };
    announceMessages(world, thread, "thread_message_read", { ...payload, read_date: readDate }, (id) =>
      some.some((message) => seesMessage(world, thread, message, id)),
    );
  }
}

function tellChatRead(world: World, thread: Thread, userId: string, read: Message[]): void {
  if (!thread.type.endsWith("_CHAT") || read.length === 0) return;
  const payload = { thread_id: thread.id, user_id: userId, message_ids: read.map(({ id }) => id) };
  for (const id of thread.userIds) world.publisher.tell(id, "chats:user", "message_read", payload);
}

/** Reads everything in a stream, thread by thread. */
export function readStream(world: World, stream: Stream, userId: string): number {
  let read = 0;
  for (const thread of threadsOfStream(world, stream.id)) {
    const isUnread = lastRead(thread, userId) < thread.log.head || thread.states.get(userId)?.markedUnread;
    if (isUnread && seesThreadOfStream(world, stream, thread, userId))
      read += readThread(world, thread, userId);
  }
  if (stream.states.get(userId)?.markedUnread) markUnread(world, { stream }, userId, false);
  return read;
}
