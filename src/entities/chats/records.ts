import { type PreviewAttachment, readMessageAttachments } from "@/entities/attachments/previewAttachments";
import {
  asFilledText,
  asNumber,
  asNumeric,
  asRecord,
  asText,
  parseList,
  readIdNameRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";
import { type ChatId, toChatId } from "@/shared/lib/wire/ids";
import { firstWireIdOf, normalizeWireId } from "@/shared/lib/wire/wireId";

/** A chat outside of streams, as the workspace's list of chats shows it. */
export interface Chat {
  id: ChatId;
  type: "PERSONAL_CHAT" | "GROUP_CHAT";
  title: string;
  stream_id?: string;
  created_date: number;
  updated_date: number;
  users: ChatPerson[];
  agents: ChatPerson[];
  last_message: ChatMessage | null;
  unread_messages_count?: number;
}

interface ChatPerson {
  id: string;
  name: string;
}

export interface ChatMessage {
  id: string;
  text: string;
  type: string;
  author: { user_id: string; user_name: string };
  attachments: PreviewAttachment[];
  created_date?: number;
}

export function parseChatPayload(data: unknown): Chat | null {
  const wire = asRecord(data);
  const id = normalizeWireId(wire?.id);
  const type = wire?.type;
  if (!wire || !id || (type !== "PERSONAL_CHAT" && type !== "GROUP_CHAT")) return null;
  const created = asNumeric(wire.created_date);
  const updated = asNumeric(wire.updated_date);
  return withoutAbsent({
    id: toChatId(id),
    type,
    title: asText(wire.title) ?? "",
    stream_id: normalizeWireId(wire.stream_id) ?? undefined,
    created_date: created ?? updated ?? Date.now(),
    updated_date: updated ?? created ?? Date.now(),
    users: parseList(wire.users, readIdNameRecord),
    agents: parseList(wire.agents, readIdNameRecord),
    last_message: readChatMessagePayload(wire.last_message),
    unread_messages_count: asNumber(wire.unread_messages_count) ?? undefined,
  });
}

export function readChatMessagePayload(data: unknown): ChatMessage | null {
  const wire = asRecord(data);
  const id = asFilledText(wire?.id);
  if (!wire || !id) return null;
  const author = asRecord(wire.author);
  return withoutAbsent({
    id,
    text: asText(wire.text) ?? "",
    type: asText(wire.type) ?? "TEXT",
    author: {
      user_id: normalizeWireId(author?.user_id) ?? "",
      user_name: asText(author?.user_name) ?? "",
    },
    attachments: readMessageAttachments(wire.attachments),
    created_date: asNumeric(wire.created_date) ?? undefined,
  });
}

export interface ChatMessageAdded {
  chatId: ChatId;
  message: ChatMessage;
  updatedDate: number;
}

export function readChatMessageAddedPayload(payload: unknown): ChatMessageAdded | null {
  const wire = asRecord(payload);
  const chatId = firstWireIdOf(payload, "id", "thread_id");
  const message = readChatMessagePayload(wire?.last_message) ?? readChatMessagePayload(wire?.message);
  if (!chatId || !message) return null;
  const updatedDate = asNumeric(wire?.created_date) ?? message.created_date ?? Date.now();
  return { chatId: toChatId(chatId), message, updatedDate };
}

export function readChatMessageDeletedPayload(
  payload: unknown,
): { chatId: ChatId; messageId: string } | null {
  const wire = asRecord(payload);
  const chatId = normalizeWireId(wire?.thread_id);
  const messageId = asFilledText(wire?.message_id);
  return chatId && messageId ? { chatId: toChatId(chatId), messageId } : null;
}

/** One page of the workspace's chats. */
export interface ChatsPage {
  threads: Chat[];
  total_count: number;
  limit: number;
  skip: number;
  total_unread_messages_count?: number;
}

const PAGE_SIZE = 50;
const MAX_PAGE_SIZE = 200;

export function normalizeChatsPaging({ limit, skip }: { limit?: number; skip?: number } = {}) {
  return {
    limit: Math.min(Math.max(Math.floor(asNumber(limit) ?? PAGE_SIZE), 1), MAX_PAGE_SIZE),
    skip: Math.max(0, Math.floor(asNumber(skip) ?? 0)),
  };
}
