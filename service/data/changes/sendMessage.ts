import { deliveryStatus, setDelivery } from "../delivery.ts";
import { sharedAppOf } from "../fencedBlocks.ts";
import { newId } from "../ids.ts";
import type { Attachment, AuthorRef, BridgeDialog, Json, Message, ReplyQuote, Thread } from "../records.ts";
import { audienceOf, isGuest, seesMessage, streamOfViewer } from "../rights.ts";
import { mirrorOf, sideOf } from "../sides.ts";
import { effectiveMode, isMuted, threadState } from "../states.ts";
import { announceBoard, announceMessages, announceThread, userTopic } from "../topics.ts";
import { isMentioned, unreadCounts, unreadOfStream } from "../unread.ts";
import { dialogOf } from "../views/bridges.ts";
import { threadTitle } from "../views/chats.ts";
import { messageView, previewView } from "../views/messages.ts";
import { authorView } from "../views/people.ts";
import type { World } from "../world.ts";
import { tellDialogUnread, tellOutsideMessage } from "./bridgeEvents.ts";

export interface NewMessage {
  text?: string | null;
  type?: string;
  clientId?: string | null;
  repliedId?: string | null;
  quote?: ReplyQuote | null;
  attachments?: Attachment[];
  /** Everybody in the thread gets it, also outside the writer's stream. */
  toAll?: boolean;
  /** The stream through which it is written. */
  streamId?: string | null;
  extras?: Json;
  outside?: Message["outside"];
  /** Dialogs of bridges that get it too. */
  publishTo?: BridgeDialog[];
  at?: number;
  /** Written without events, as if everybody had been away. */
  silent?: boolean;
}

export function sendMessage(world: World, userId: string, thread: Thread, input: NewMessage): Message {
  return postMessage(world, { kind: "user", id: userId }, thread, input);
}

/** Puts a message into a thread and tells everybody whom it concerns; a repeated client id changes nothing. */
export function postMessage(
  world: World,
  author: AuthorRef | null,
  thread: Thread,
  input: NewMessage,
): Message {
  const sent = input.clientId && author ? findSent(thread, author.id, input.clientId) : undefined;
  if (sent) return sent;
  const text = input.text ?? null;
  const replied = input.repliedId ? thread.log.get(input.repliedId) : undefined;
  const message = thread.log.add({
    id: newId(),
    type: input.type ?? (author?.kind === "digital_user" ? "digital_message" : "message"),
    text,
    author,
    createdAt: input.at ?? world.clock.now(),
    updatedAt: null,
    clientId: input.clientId ?? null,
    attachments: input.attachments ?? [],
    reactions: [],
    pinned: null,
    repliedId: input.repliedId ?? null,
    scopeStreamId: scopeOf(world, thread, author, input),
    mentions: [...mentionsIn(text), ...(replied?.author ? [replied.author.id] : [])],
    extras: { ...(input.quote ? { reply_quote: input.quote } : {}), ...input.extras },
    ...(input.outside ? { outside: input.outside } : {}),
  });
  collectTagsAndLinks(world, thread, message);
  const own = author && author.kind !== "bridge_user" ? dialogOf(world, thread) : undefined;
  const dialogs = own ? [own] : (input.publishTo ?? []);
  if (input.silent) return message;
  for (const dialog of dialogs) setDelivery(world, dialog, message, "PENDING");
  announceNew(world, thread, message);
  if (author?.kind === "user") dropDraft(world, thread, author.id);
  previewLink(world, thread, message);
  copyToRelated(world, thread, message);
  publish(world, thread, message, dialogs);
  world.script.hear?.(world, thread, message);
  return message;
}

/** The message that this person has sent under this client id before. */
export const findSent = (thread: Thread, userId: string, clientId: string): Message | undefined =>
  thread.log.all.findLast((message) => message.clientId === clientId && message.author?.id === userId);

/** People whom a text addresses; "all" for everybody. */
export function mentionsIn(text: string | null): string[] {
  const found = text?.matchAll(/@\[(?:(?:user|digital_user|agent):([^\]\s]+)|(all))\]/g) ?? [];
  return [...found].map(([, id, all]) => id ?? all ?? "");
}

/** In a thread that outsiders can read, a member speaks to his own stream unless he says otherwise. */
function scopeOf(world: World, thread: Thread, author: AuthorRef | null, input: NewMessage): string | null {
  if (thread.type !== "STREAM_THREAD" || !author || input.toAll || !input.streamId) return null;
  if (isGuest(world, thread, author.id)) return null;
  const isShared = thread.placements.length > 1 || thread.userIds.some((id) => isGuest(world, thread, id));
  return isShared ? input.streamId : null;
}

function announceNew(world: World, thread: Thread, message: Message): void {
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
      mention_reason: mentionReason(message, id),
    });
  }
  if (message.type !== "digital_message_user_action") {
    for (const id of others)
      if (wantsToast(world, thread, message, id)) tellToast(world, thread, message, id);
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

/** The counts of somebody for whom they have changed. Who is away gets them all when he joins. */
export function tellUnread(world: World, thread: Thread, userId: string): void {
  if (!world.publisher.isConnected(userId)) return;
  if (thread.outside) {
    tellDialogUnread(world, thread, userId);
    return;
  }
  world.publisher.tell(userId, userTopic(thread), "unread_counts", unreadCounts(world, userId));
  for (const { streamId } of thread.placements) {
    if (!world.streams.get(streamId)?.userIds.includes(userId)) continue;
    world.publisher.tell(userId, "team:user", "stream_updated", {
      stream_id: streamId,
      unread_messages_count: unreadOfStream(world, streamId, userId),
    });
  }
}

const mentionReason = (message: Message, userId: string) =>
  mentionsIn(message.text).some((id) => id === userId || id === "all") ? "TEXT" : "REPLY";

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
    mention_reason: isMention ? mentionReason(message, userId) : null,
    message: {
      id: message.id,
      text: message.text,
      author: authorView(world, message.author) ?? { user_id: null, user_name: "", avatar_url: null },
      ...(system ? { system: { title: system.title } } : {}),
      ...(message.extras.sticker ? { sticker: message.extras.sticker } : {}),
    },
  });
}

/** A new message brings an archived conversation back. */
function restoreArchived(world: World, thread: Thread, userId: string): void {
  const state = thread.states.get(userId);
  if (!state?.archivedAt) return;
  state.archivedAt = null;
  world.publisher.tell(userId, userTopic(thread), "archive_updated", {
    thread_id: thread.id,
    archived_date: null,
  });
}

function dropDraft(world: World, thread: Thread, userId: string): void {
  const state = threadState(thread, userId);
  if (!state.draft) return;
  state.draft = null;
  world.publisher.tell(userId, userTopic(thread), "composer_draft_updated", {
    thread_id: thread.id,
    composer_draft: null,
  });
}

const linksIn = (text: string | null) =>
  (text?.match(/https?:\/\/[^\s<>)\]]+/g) ?? []).filter((link) => URL.canParse(link));

function collectTagsAndLinks(world: World, thread: Thread, message: Message): void {
  if (message.type !== "message") return;
  const tell = (event: string) => announceThread(world, thread, event, { thread_id: thread.id });
  for (const link of linksIn(message.text)) {
    thread.links.push({ id: newId(), link, messageId: message.id });
    tell("thread_link_added");
  }
  for (const [, tag] of message.text?.matchAll(/(?:^|\s)#([\p{L}\p{N}_]{2,40})/gu) ?? []) {
    if (!tag || thread.tags.some((known) => known.tag === tag)) continue;
    thread.tags.push({ id: newId(), tag });
    tell("thread_tag_added");
  }
  const app = sharedAppOf(message);
  if (app) {
    thread.apps.push(app);
    announceThread(world, thread, "thread_app_added", { thread_id: thread.id, app });
  }
  if (message.attachments.some(({ type }) => type === "MEDIA")) tell("thread_media_added");
  if (message.attachments.some(({ type }) => type === "FILE")) tell("thread_file_added");
}

/** What stands behind a link is known a moment later. */
function previewLink(world: World, thread: Thread, message: Message): void {
  const url = linksIn(message.text).find((link) => !new URL(link).pathname.endsWith(".gif"));
  if (!url || message.extras.web_page !== undefined) return;
  world.later(1000, () => {
    if (thread.log.get(message.id) !== message || message.extras.web_page !== undefined) return;
    const host = new URL(url).hostname;
    message.extras.web_page = {
      url,
      site_name: host,
      title: `Страница на ${host}`,
      description: "",
      image: null,
    };
    announceUpdate(world, thread, message);
  });
}

export function announceUpdate(world: World, thread: Thread, message: Message): void {
  const payload = { thread_id: thread.id, message: messageView(world, thread, message) };
  announceMessages(world, thread, "thread_message_updated", payload, (userId) =>
    seesMessage(world, thread, message, userId),
  );
  tellOutsideMessage(world, thread, "bridge_thread_message_updated", message);
}

/** Sends the message to people outside; a moment later it is known whether they have got it. */
export function publish(
  world: World,
  thread: Thread,
  message: Message,
  dialogs: readonly BridgeDialog[],
): void {
  for (const dialog of dialogs) {
    const isHere = dialog.thread === thread;
    const { text, attachments } = message;
    const extras = { mirror: mirrorOf(sideOf(thread), message) };
    const sent = isHere
      ? message
      : postMessage(world, message.author, dialog.thread, { text, attachments, extras });
    world.later(DELIVERED_AFTER_MS, () => {
      const fails = isHere ? dialog.failsNext : deliveryStatus(sent, dialog) === "FAILED";
      if (isHere) dialog.failsNext = false;
      if (thread.log.get(message.id) !== message) return;
      setDelivery(world, dialog, message, fails ? "FAILED" : "DELIVERED");
      announceUpdate(world, thread, message);
    });
  }
}

const DELIVERED_AFTER_MS = 1000;

/** Related threads get a copy of each new message; copies are not copied again. */
function copyToRelated(world: World, thread: Thread, message: Message): void {
  if (message.extras.mirror || message.type !== "message") return;
  for (const { sides } of world.relations.values()) {
    const from = sides.find(({ threadId }) => threadId === thread.id);
    const to = sides.find((side) => side !== from);
    const target = from && to && world.threads.get(to.threadId);
    if (!from || !target) continue;
    postMessage(world, message.author, target, {
      text: message.text,
      attachments: message.attachments,
      toAll: true,
      extras: { mirror: mirrorOf(from, message) },
    });
  }
}
