import type { Message, Stream, Thread } from "../records.ts";
import { seesMessage, seesThreadOfStream, visibleMessages } from "../rights.ts";
import { lastRead, threadState } from "../states.ts";
import { announceMessages, userTopic } from "../topics.ts";
import { threadsOfStream, unreadOf } from "../unread.ts";
import { readOutboxMaxId } from "../views/places.ts";
import type { World } from "../world.ts";
import { markUnread } from "./places.ts";
import { streamIdFor, tellUnread } from "./sendMessage.ts";

/** Event payloads name at most so many messages. */
const IDS_PER_EVENT = 1000;

/** Somebody has read up to this sequence; returns how many messages that were new to him. */
export function readThread(world: World, thread: Thread, userId: string, upTo = thread.log.head): number {
  const before = lastRead(thread, userId);
  const state = threadState(thread, userId);
  const readDate = world.clock.now();
  const hadReactions = state.unseenReactions.size > 0;
  for (const id of state.unseenReactions) {
    if ((thread.log.get(id)?.sequence ?? 0) <= upTo) state.unseenReactions.delete(id);
  }
  if (state.markedUnread) markUnread(world, { thread }, userId, false);
  if (upTo <= before) {
    if (hadReactions) tellUnread(world, thread, userId);
    return 0;
  }
  const unreadBefore = unreadOf(world, thread, userId).count;
  const outboxBefore = outboxes(world, thread, userId);
  state.reads.push({ sequence: upTo, at: readDate });

  const read = visibleMessages(world, thread, userId).filter(
    ({ sequence, author }) => sequence > before && sequence <= upTo && author?.id !== userId,
  );
  tellRead(world, thread, userId, read, readDate);
  tellUnread(world, thread, userId);
  for (const [author, outbox] of outboxes(world, thread, userId)) {
    if (outbox === outboxBefore.get(author)) continue;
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
    if (thread.type === "STREAM_THREAD") continue;
    for (const id of thread.userIds) {
      const own = { thread_id: thread.id, user_id: userId, message_ids: ids };
      world.publisher.tell(id, "chats:user", "message_read", own);
    }
  }
}

/** The newest read message of everybody who writes here and is not the reader. */
function outboxes(world: World, thread: Thread, readerId: string): Map<string, string | null> {
  const found = new Map<string, string | null>();
  for (const id of thread.userIds) {
    if (id !== readerId) found.set(id, readOutboxMaxId(world, thread, id));
  }
  return found;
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
