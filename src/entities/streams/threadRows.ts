import { readMessageAttachments } from "@/entities/attachments/previewAttachments";
import { readListPage } from "@/shared/lib/http/readListPage";
import { asNumber, asRecord, asText, parseList, withoutAbsent } from "@/shared/lib/wire/fields";
import {
  exactId,
  flag,
  id,
  kind,
  listOf,
  memberId,
  number,
  type Parsed,
  record,
  text,
  time,
  url,
} from "@/shared/lib/wire/record";
import { parsePerson } from "./records";

const parseAuthor = record({
  userId: memberId("user_id").orNull,
  userName: text("user_name").orNull,
  agentName: text("agent_name").orNull,
  avatarUrl: url("avatar_url").orNull,
});

export type ThreadRowMessage = Parsed<typeof parseThreadRowMessage>;
export const parseThreadRowMessage = record({
  id: exactId("id"),
  text: text("text").or(""),
  type: text("type").or(""),
  createdAt: time("created_date").orNull,
  author: kind(parseAuthor)("author").orNull,
  attachments: kind(readMessageAttachments)("attachments"),
  sticker: kind(asRecord)("sticker").optional,
  deleted: flag("deleted").optional,
});

export type ThreadRowCall = Parsed<typeof parseCall>;
const parseCall = record({
  users: listOf(parsePerson)("users").or([]),
  agents: listOf(parsePerson)("agents").or([]),
  channels: listOf(parsePerson)("channels").or([]),
});

const parseFieldValue = record({
  fieldId: id("field_id"),
  value: kind((value) => value)("value").orNull,
});

/** Tags come as texts or as records. */
function readTag(tag: unknown): string | null {
  const wire = asRecord(tag);
  return asText(wire?.name) || asText(wire?.tag) || asText(tag);
}

/** A chat as the lists of a stream show it. */
export type StreamThreadItem = Parsed<typeof parseStreamThreadItem>;
const parseStreamThreadItem = record({
  id: id("id"),
  streamId: id("stream_id").optional,
  title: text("title").or(""),
  /** The chat's column on the board. */
  status: kind(parsePerson)("status").orNull,
  kanbanStatusPosition: number("kanban_status_position").orNull,
  responsibleUser: kind(parsePerson)("responsible_user").orNull,
  users: listOf(parsePerson)("users").or([]),
  tags: listOf(readTag)("tags").or([]),
  deadline: time("deadline").orNull,
  createdAt: time("created_date").orNull,
  /** Also the time of the last message. */
  updatedAt: time("updated_date").orNull,
  lastMessage: kind(parseThreadRowMessage)("last_message").orNull,
  unreadCount: number("unread_messages_count").or(0),
  /** Who is in the call that runs now. */
  activeCall: kind(parseCall)("active_call").nullable,
  customFields: listOf(parseFieldValue)("custom_fields").or([]),
});

/** How many chats a status has. */
type StatusCount = Parsed<typeof parseStatusCount>;
const parseStatusCount = record({
  /** Null for the chats without a status. */
  id: id("id").orNull,
  threadCount: number("threads_count").or(0),
});

/** One page of a list, in the envelope that all cached lists of chats share. */
export interface StreamThreadsPage {
  data: StreamThreadsPageData;
}

export interface StreamThreadsPageData {
  threads: StreamThreadItem[];
  statuses?: StatusCount[];
  totalCount: number;
  limit: number;
  skip: number;
  /** Present, even as null, when the service pages by cursor. */
  nextCursor?: string | null;
  /** The service could not reach everything. */
  partial?: true;
  /** Of a board: the columns that have more chats than were loaded. */
  columnsLeft?: ColumnLeft[];
}

export interface ColumnLeft {
  /** Null for the chats without a status. */
  statusId: string | null;
  from: ThreadsPageParam;
}

/** The first page is 0. */
export type ThreadsPageParam = number | { cursor: string };

/** `skip` is what was asked for: not every answer repeats it. */
export function normalizeThreadsAnswer(answer: unknown, skip = 0): StreamThreadsPage {
  const { items, nextCursor, hasCursor, data } = readListPage(answer, ["threads"]);
  const threads = parseList(items, parseStreamThreadItem);
  const totalCount = asNumber(data.total_count) ?? skip + threads.length;
  return {
    data: withoutAbsent({
      threads,
      statuses: Array.isArray(data.statuses)
        ? withStatusless(parseList(data.statuses, parseStatusCount), totalCount)
        : undefined,
      totalCount,
      limit: asNumber(data.limit) ?? 0,
      skip: asNumber(data.skip) ?? skip,
      nextCursor: hasCursor ? nextCursor : undefined,
      partial: data.partial === true ? (true as const) : undefined,
    }),
  };
}

/** Some services count only the chats that have a status. */
function withStatusless(statuses: StatusCount[], totalCount: number): StatusCount[] {
  const threadCount = statuses.reduce((left, status) => left - status.threadCount, totalCount);
  return threadCount > 0 ? [...statuses, { id: null, threadCount }] : statuses;
}
