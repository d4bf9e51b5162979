import { mentionsIn } from "../mentions.ts";
import type { Json, Message, PlaceState, Thread } from "../records.ts";
import { audienceOf, seesMessage, streamOfViewer } from "../rights.ts";
import { effectiveMode, isMuted } from "../states.ts";
import { announceBoard, announceMessages, countsTopic, userTopic } from "../topics.ts";
import { isMentioned, unreadCount, unreadCounts, unreadOfStream } from "../unread.ts";
import { threadTitle } from "../views/chats.ts";
import { messageView, previewView } from "../views/messages.ts";
import { authorView } from "../views/people.ts";
import type { World } from "../world.ts";
import { tellDialogUnread, tellOutsideMessage } from "./bridgeEvents.ts";
import { pushMessage } from "./pushes.ts";

export function announceNew(world: World, thread: Thread, message: Message): void {
  const { publisher } = world;
  const sees = (userId: string) => seesMessage(world, thread, message, userId);
  const view = messageView(world, thread, message);
  announceMessages(world, thread, "thread_message_added", { thread_id: thread.id, message: view }, sees);

  const topic = userTopic(thread);
  const readers = audienceOf(world, thread).filter(sees);
  const others = readers.filter((id) => id !== message.author?.id);
  if (thread.outside) {
    tellOutsideMessage(world, thread, "thread_message_added", message);
    for (const id of others) tellUnread(world, thread, id);
    return;
  }
  for (const id of readers) {
    restoreArchived(world, thread, id);
    publisher.tell(
      id,
      topic,
      "user_thread_message_added",
      userMessagePayload(world, thread, message, id, view),
    );
  }
  for (const id of others) tellUnread(world, thread, id);
  const mentioned = others.filter((id) => isMentioned(message, id));
  for (const id of mentioned) {
    publisher.tell(id, topic, "thread_user_mentioned", {
      thread_id: thread.id,
      mention_reason: mentionReason(world, message, id),
    });
  }
  if (message.type !== "digital_message_user_action") {
    for (const id of others)
      if (wantsToast(world, thread, message, id)) {
        tellToast(world, thread, message, id);
        pushMessage(world, thread, message, id);
      }
  }
  const streamIds = thread.placements.map(({ streamId }) => streamId);
  const lastMessage = previewView(world, thread, message);
  announceBoard(
    world,
    streamIds,
    "thread_message_added",
    { thread_id: thread.id, last_message: lastMessage },
    sees,
  );
}

export const userMessagePayload = (
  world: World,
  thread: Thread,
  message: Message,
  userId: string,
  view = messageView(world, thread, message),
): Json => ({
  thread_id: thread.id,
  stream_id: streamIdFor(world, thread, userId),
  thread_type: thread.type,
  mentioned_user_ids: message.mentions.includes("all") ? audienceOf(world, thread) : message.mentions,
  message: view,
});

export const streamIdFor = (world: World, thread: Thread, userId: string): string | null =>
  streamOfViewer(world, thread, userId)?.id ?? thread.placements[0]?.streamId ?? null;

/** The counts of somebody for whom they have changed. Whoever is away gets them all when he joins. */
export function tellUnread(world: World, thread: Thread, userId: string): void {
  if (!world.publisher.isConnected(userId)) return;
  if (thread.outside) {
    tellDialogUnread(world, thread, userId);
    return;
  }
  const topic = countsTopic(world, thread);
  // There the client takes whatever isn't named as read.
  const isWhole = world.kind === "registry";
  const one = { counts: [unreadCount(world, thread, userId)] };
  const counts = isWhole ? unreadCounts(world, userId, topic) : one;
  world.publisher.tell(userId, topic, "unread_counts", counts);
  for (const { streamId } of thread.placements) {
    if (!world.streams.get(streamId)?.userIds.includes(userId)) continue;
    world.publisher.tell(userId, "team:user", "stream_updated", {
      stream_id: streamId,
      unread_messages_count: unreadOfStream(world, streamId, userId),
    });
  }
}

const mentionReason = (world: World, message: Message, userId: string) =>
  mentionsIn(world, message.text).some((id) => id === userId || id === "all") ? "TEXT" : "REPLY";

function wantsToast(world: World, thread: Thread, message: Message, userId: string): boolean {
  const now = world.clock.now();
  const stream = streamOfViewer(world, thread, userId);
  if (isMuted(thread.states.get(userId), now) || isMuted(stream?.states.get(userId), now)) return false;
  if (isMentioned(message, userId)) return true;
  const mode = effectiveMode(world, thread, userId, stream);
  if (mode === "MENTIONS") return false;
  return mode === "ALL" || thread.userIds.includes(userId) || thread.responsibleId === userId;
}

function tellToast(world: World, thread: Thread, message: Message, userId: string): void {
  const stream =
    streamOfViewer(world, thread, userId) ?? world.streams.get(thread.placements[0]?.streamId ?? "");
  const isMention = isMentioned(message, userId);
  const system = message.extras.system as { title?: string } | undefined;
  world.publisher.tell(userId, userTopic(thread), "toast_notification", {
    thread: { id: thread.id, title: threadTitle(world, thread, userId), type: thread.type },
    stream: stream ? { id: stream.id, title: stream.title } : null,
    is_mention: isMention,
    mention_reason: isMention ? mentionReason(world, message, userId) : null,
    message: {
      id: message.id,
      text: message.text,
      author: authorView(world, message.author) ?? { user_id: null, user_name: "", avatar_url: null },
      ...(system ? { system: { title: system.title } } : {}),
      ...(message.extras.sticker ? { sticker: message.extras.sticker } : {}),
    },
  });
}

/** A new message brings an archived conversation back, and the streams in which it lies. */
function restoreArchived(world: World, thread: Thread, userId: string): void {
  const restore = (state: PlaceState | undefined, ids: Json) => {
    if (!state?.archivedAt) return;
    state.archivedAt = null;
    world.publisher.tell(userId, userTopic(thread), "archive_updated", { ...ids, archived_date: null });
  };
  restore(thread.states.get(userId), { thread_id: thread.id });
  for (const { streamId } of thread.placements) {
    restore(world.streams.get(streamId)?.states.get(userId), { stream_id: streamId });
  }
}

export function announceUpdate(world: World, thread: Thread, message: Message): void {
  const payload = { thread_id: thread.id, message: messageView(world, thread, message) };
  announceMessages(world, thread, "thread_message_updated", payload, (userId) =>
    seesMessage(world, thread, message, userId),
  );
  tellOutsideMessage(world, thread, "bridge_thread_message_updated", message);
}
