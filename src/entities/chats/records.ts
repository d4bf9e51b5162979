import { readMessageAttachments } from "@/entities/attachments/previewAttachments";
import { asFilledText, asNumber, asNumeric, readIdNameRecord } from "@/shared/lib/wire/fields";
import {
  id,
  kind,
  listOf,
  memberId,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  whole,
} from "@/shared/lib/wire/record";

const messageId = kind(asFilledText);
/** Epoch ms, which events also write as text. */
const date = kind(asNumeric);

const parseAuthor = record({ userId: memberId("user_id").or(""), userName: text("user_name").or("") });
const NOBODY: Parsed<typeof parseAuthor> = { userId: "", userName: "" };

const parseMessage = record({
  id: messageId("id"),
  text: text("text").or(""),
  type: text("type").or("TEXT"),
  author: kind(parseAuthor)("author").or(NOBODY),
  attachments: kind(readMessageAttachments)("attachments"),
  createdAt: date("created_date").optional,
});
const message = kind(parseMessage);

/** A chat outside of streams, as the workspace's list of chats shows it. */
export type Chat = Parsed<typeof parseChatPayload>;
export const parseChatPayload = record({
  id: id("id"),
  type: oneOf("PERSONAL_CHAT", "GROUP_CHAT")("type"),
  title: text("title").or(""),
  streamId: id("stream_id").optional,
  // A chat without a time was made just now.
  createdAt: whole((wire) => asNumeric(wire.created_date) ?? asNumeric(wire.updated_date) ?? Date.now()),
  updatedAt: whole((wire) => asNumeric(wire.updated_date) ?? asNumeric(wire.created_date) ?? Date.now()),
  users: listOf(readIdNameRecord)("users").or([]),
  agents: listOf(readIdNameRecord)("agents").or([]),
  lastMessage: message("last_message").orNull,
  unreadCount: number("unread_messages_count").optional,
  mentionCount: number("unread_mentions_count").optional,
});

/** One page of the workspace's chats. */
export interface ChatsPage {
  threads: Chat[];
  totalCount: number;
  limit: number;
  skip: number;
  totalUnreadMessagesCount?: number;
  /** When the service was asked for it, by this browser's clock. */
  askedAt?: number;
}

const PAGE_SIZE = 50;
const MAX_PAGE_SIZE = 200;

export function normalizeChatsPaging({ limit, skip }: { limit?: number; skip?: number } = {}) {
  return {
    limit: Math.min(Math.max(Math.floor(asNumber(limit) ?? PAGE_SIZE), 1), MAX_PAGE_SIZE),
    skip: Math.max(0, Math.floor(asNumber(skip) ?? 0)),
  };
}
