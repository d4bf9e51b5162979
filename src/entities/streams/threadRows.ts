import { type PreviewAttachment, readMessageAttachments } from "@/entities/attachments/previewAttachments";
import { readListPage } from "@/shared/lib/http/readListPage";
import {
  asNumber,
  asRecord,
  asText,
  parseList,
  toIdString,
  type WireRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";
import { parsePerson, type StreamPerson } from "./records";

/** A chat as the lists of a stream show it. */
export interface StreamThreadItem {
  id: string;
  stream_id?: string;
  title: string;
  /** Its column on the board. */
  status: StreamPerson | null;
  kanban_status_position: number | null;
  responsible_user: StreamPerson | null;
  users: StreamPerson[];
  tags: unknown[];
  /** Epoch ms, like all times here. */
  deadline: number | null;
  created_date: number | null;
  /** Also the time of the last message. */
  updated_date: number | null;
  last_message: ThreadRowMessage | null;
  unread_messages_count: number;
  /** Who is in the call that runs now. */
  active_call?: ThreadRowCall | null;
  custom_fields: { field_id: string; value: unknown }[];
}

export interface ThreadRowCall {
  users: StreamPerson[];
  agents: StreamPerson[];
  channels: StreamPerson[];
}

export interface ThreadRowMessage {
  id: string;
  text: string;
  type: string;
  created_date: number | null;
  author: ThreadRowAuthor | null;
  attachments: PreviewAttachment[];
  sticker?: WireRecord;
  deleted?: true;
}

interface ThreadRowAuthor {
  user_id: string | null;
  user_name: string | null;
  agent_name: string | null;
  avatar_url: string | null;
}

/** One page of a list, in the envelope that all cached lists of chats share. */
export interface StreamThreadsPage {
  data: StreamThreadsPageData;
}

export interface StreamThreadsPageData {
  threads: StreamThreadItem[];
  /** How many chats each status has; the id is null for those without a status. */
  statuses?: { id: string | null; threads_count: number }[];
  total_count: number;
  limit: number;
  skip: number;
  /** Present, even as null, when the service pages by cursor. */
  next_cursor?: string | null;
  /** The service could not reach everything. */
  partial?: true;
}

/** `skip` is what was asked for: not every answer repeats it. */
export function normalizeThreadsAnswer(answer: unknown, skip = 0): StreamThreadsPage {
  const { items, nextCursor, hasCursor, data } = readListPage(answer, ["threads"]);
  const threads = parseList(items, parseStreamThreadItem);
  return {
    data: withoutAbsent({
      threads,
      statuses: Array.isArray(data.statuses) ? parseList(data.statuses, parseStatusCount) : undefined,
      total_count: asNumber(data.total_count) ?? skip + threads.length,
      limit: asNumber(data.limit) ?? 0,
      skip: asNumber(data.skip) ?? skip,
      next_cursor: hasCursor ? nextCursor : undefined,
      partial: data.partial === true ? (true as const) : undefined,
    }),
  };
}

function parseStatusCount(data: unknown) {
  const wire = asRecord(data);
  return wire && { id: toIdString(wire.id), threads_count: asNumber(wire.threads_count) ?? 0 };
}

function parseStreamThreadItem(data: unknown): StreamThreadItem | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  if (!wire || !id) return null;
  return withoutAbsent({
    id,
    stream_id: toIdString(wire.stream_id) ?? undefined,
    title: asText(wire.title) ?? "",
    status: parsePerson(wire.status),
    kanban_status_position: asNumber(wire.kanban_status_position),
    responsible_user: parsePerson(wire.responsible_user),
    users: parseList(wire.users, parsePerson),
    tags: Array.isArray(wire.tags) ? wire.tags : [],
    deadline: asNumber(wire.deadline),
    created_date: asNumber(wire.created_date),
    updated_date: asNumber(wire.updated_date),
    last_message: parseThreadRowMessage(wire.last_message),
    unread_messages_count: asNumber(wire.unread_messages_count) ?? 0,
    active_call: "active_call" in wire ? parseCall(wire.active_call) : undefined,
    custom_fields: parseList(wire.custom_fields, parseFieldValue),
  });
}

export function parseThreadRowMessage(data: unknown): ThreadRowMessage | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  if (!wire || !id) return null;
  const author = asRecord(wire.author);
  return withoutAbsent({
    id,
    text: asText(wire.text) ?? "",
    type: asText(wire.type) ?? "",
    created_date: asNumber(wire.created_date),
    author: author && {
      user_id: toIdString(author.user_id),
      user_name: asText(author.user_name),
      agent_name: asText(author.agent_name),
      avatar_url: asText(author.avatar_url),
    },
    attachments: readMessageAttachments(wire.attachments),
    deleted: wire.deleted === true || undefined,
    sticker: asRecord(wire.sticker) ?? undefined,
  });
}

function parseCall(data: unknown): ThreadRowCall | null {
  const wire = asRecord(data);
  return (
    wire && {
      users: parseList(wire.users, parsePerson),
      agents: parseList(wire.agents, parsePerson),
      channels: parseList(wire.channels, parsePerson),
    }
  );
}

function parseFieldValue(data: unknown): { field_id: string; value: unknown } | null {
  const wire = asRecord(data);
  const fieldId = toIdString(wire?.field_id);
  return wire && fieldId ? { field_id: fieldId, value: wire.value } : null;
}
