import type { Json, Thread } from "../records.ts";
import { unreadOf } from "../unread.ts";
import type { World } from "../world.ts";
import { chatRowView } from "./chats.ts";

// The service of personal chats tells less than a workspace: a message has no number there, a chat no roles.

const only = (record: Json, ...names: string[]): Json =>
  Object.fromEntries(names.filter((name) => name in record).map((name) => [name, record[name]]));

const peopleView = (people: unknown): Json[] =>
  (people as Json[]).map((person) => only(person, "id", "name"));

function personalAuthorView(author: unknown): Json | null {
  if (!author) return null;
  const { id, name, avatar_url } = author as Json;
  return { user_id: id, user_name: name, avatar_url };
}

export const personalMessageView = (message: Json): Json => ({
  ...only(message, "id", "thread_id", "type", "text", "created_date", "updated_date", "pinned_date"),
  ...only(message, "replied_message_id", "forwarded_message_id", "forwarded_from"),
  ...only(message, "attachments", "reactions", "reads"),
  author: personalAuthorView(message.author),
});

/** A chat that is open. */
export const personalChatView = (chat: Json): Json => ({
  ...only(chat, "id", "type", "title", "created_date", "updated_date", "tags", "links", "media", "files"),
  users: peopleView(chat.users),
  pinned_messages: (chat.pinned_messages as Json[]).map(personalMessageView),
  active_call: chat.active_call && only(chat.active_call as Json, "users"),
  notifications: only(chat.notifications as Json, "type"),
});

/** A chat in the list, which may not say when its last message was written. */
export function personalRowView(world: World, chat: Thread, userId: string): Json {
  const row = chatRowView(world, chat, userId);
  return {
    ...only(row, "id", "type", "title", "created_date", "updated_date", "pinned_date"),
    users: peopleView(row.users),
    last_message: row.last_message && lastMessageView(row.last_message as Json),
    unread_messages_count: row.unread_messages_count,
    unread_mentions_count: unreadOf(world, chat, userId).mentions,
  };
}

const lastMessageView = (message: Json): Json => ({
  ...only(message, "id", "type", "text", "attachments"),
  author: personalAuthorView(message.author),
});

/** What is told of a chat that is new, or has changed. */
export function personalNewsView(world: World, chat: Thread, userId: string): Json {
  const { type, pinned_date, ...row } = personalRowView(world, chat, userId);
  return row;
}

/** What a person is told of a message, whichever chat is open. */
export const personalAddedView = (message: Json): Json => ({
  id: message.thread_id,
  last_message: lastMessageView(message),
  created_date: message.created_date,
});

export const personalDocumentView = (document: Json): Json =>
  only(document, "id", "title", "text", "created_date", "attachments");

/** A document for whoever doesn't ask for it alone. */
export const personalDocumentRow = (document: Json): Json => only(document, "id", "title", "created_date");

/** Of a call nothing else is told than who is there. */
export const personalCallView = ({ thread_id, users }: Json): Json => ({ thread_id, users });

export const personalCountsView = ({ counts }: Json): Json => ({
  counts: (counts as Json[]).map((count) => only(count, "thread_id", "count")),
});

export function personalToastView({ thread, is_mention, message }: Json): Json {
  const { author, ...said } = message as Json;
  return {
    thread,
    is_mention,
    message: { ...only(said, "id", "text"), author: personalAuthorView(author) },
  };
}
