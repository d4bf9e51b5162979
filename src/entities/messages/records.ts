import { parseMessageAttachment } from "@/entities/attachments/records";
import { mapMessageMirror } from "@/entities/relations/records";
import { translate } from "@/shared/lib/i18n/translate";
import { normalizeTimestampToMs } from "@/shared/lib/time";
import {
  asNonBlankText,
  asRecord,
  asText,
  isObject,
  parseList,
  toIdString,
  type WireRecord,
} from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import {
  exactId,
  filledText,
  flag,
  id,
  kind,
  memberId,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  whole,
} from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { type AuthorKind, mapForwardedFrom, readMessageAuthor } from "./author";
import { parseCallCard } from "./callCard";
import type { OutsideContent } from "./outsideContent";
import { parseStickerRecord } from "./sticker";
import { parseSystemNotification } from "./systemNotification";
import { systemEventFallbackText } from "./systemTexts";
import { parseWebPagePreview } from "./webPage";

/** Epoch ms; what has no time happened just now. */
const timeOrNow = (name: string) => whole((wire) => normalizeTimestampToMs(wire[name]) ?? Date.now());

export type MessageReaction = Parsed<typeof parseReaction>;
const parseReaction = record({
  reaction: kind((value) => asText(value) || null)("reaction"),
  userId: memberId("user_id").or(""),
  userName: text("user_name").or(""),
  reactionDate: timeOrNow("reaction_date"),
});

export type MessageRead = Parsed<typeof parseRead>;
const parseRead = record({
  userId: memberId("user_id").or(""),
  userName: text("user_name").or(""),
  readDate: timeOrNow("read_date"),
});

export type ReplyQuote = Parsed<typeof parseReplyQuote>;
export const parseReplyQuote = record({
  text: kind(asNonBlankText)("text"),
  offset: kind((value) => (Number.isInteger(value) && Number(value) >= 0 ? Number(value) : null))("offset"),
});

/** What happened to a thread's place in a stream. */
export type ThreadStreamEvent = Parsed<typeof parseStreamEvent>;
const parseStreamEvent = record({
  streamId: id("stream_id").orNull,
  streamName: filledText("stream_name").orNull,
  statusName: filledText("status_name").orNull,
});

const isPresent = <Value>(value: Value): value is NonNullable<Value> => value !== undefined && value !== null;

export type MentionEntityType =
  "user" | "agent" | "role" | "document" | "contact" | "thread" | "channel-thread" | "all";

export interface MentionToken {
  entityType: MentionEntityType;
  id: string;
  /** The token as written in the text. */
  token: string;
}

/** Of a thread, not of a message. */
const SYSTEM_NOTIFICATION_MESSAGE_TYPE = "system_notification";
/** An answer to an interactive card. */
export const CARD_ACTION_MESSAGE_TYPE = "digital_message_user_action";
export const THREAD_STREAM_EVENT_TYPES: ReadonlySet<string> = new Set([
  "thread_stream_added",
  "thread_stream_removed",
]);

const KNOWN_MESSAGE_TYPES: ReadonlySet<string> = new Set([
  "message",
  "digital_message",
  CARD_ACTION_MESSAGE_TYPE,
  SYSTEM_NOTIFICATION_MESSAGE_TYPE,
  ...THREAD_STREAM_EVENT_TYPES,
  "thread_created",
  "thread_converted_from_chat",
  "status_changed",
  "assigned",
  "deadline_changed",
  "thread_deadline_updated",
  "thread_custom_field_updated",
  "users_changed",
  "thread_status_updated",
  "call_started",
  "call_ended",
  "thread_responsible_updated",
  "thread_title_updated",
  "thread_stream_updated",
  "thread_user_added",
  "thread_user_joined",
  "thread_user_removed",
  "thread_contact_added",
  "thread_contact_removed",
  "thread_relation_added",
  "thread_relation_removed",
  "thread_channel_relation_added",
  "thread_channel_relation_removed",
  "thread_bridge_relation_added",
  "thread_bridge_relation_removed",
  "thread_document_added",
  "thread_document_removed",
  "thread_tag_added",
  "thread_tag_removed",
  "call_record_added",
  "call",
  "thread_agent_added",
  "thread_agent_removed",
]);

/** Everything else is told as a system event. */
function isUserMessageType(type: string | null | undefined): boolean {
  return !type || type === "message" || type === "digital_message";
}

/** Told by the service, not written by somebody. */
export const isSystemMessage = ({ type }: Pick<ThreadMessage, "type">): boolean => !isUserMessageType(type);

/** The service's own notices stand in previews without a name. */
export function previewAuthorName(message: { type?: string | null; authorName?: string | null }): string {
  return message.type === SYSTEM_NOTIFICATION_MESSAGE_TYPE ? "" : (message.authorName ?? "");
}

/** What a record inside says; with several places the first that says it counts. */
const inside = <Value>(field: { take(wire: WireRecord): Value | undefined }, ...places: string[]) =>
  whole((wire) => places.map((place) => field.take(asRecord(wire[place]) ?? {})).find(isPresent));

const parseThreadOrigin = record({
  originId: id("id"),
  channelId: inside(id("id"), "bridge", "channel").optional,
  channelName: inside(text("name"), "bridge", "channel").optional,
  streamId: inside(id("id"), "stream").optional,
  streamTitle: inside(text("name", "title"), "stream").optional,
});

const parsePublishedChannel = record({
  channelId: inside(exactId("id"), "bridge", "channel"),
  channelName: inside(text("name"), "bridge", "channel").or(""),
  threadId: text("thread_id").optional,
  deliveryStatus: oneOf("PENDING", "DELIVERED", "FAILED")("delivery_status").optional,
  errorInfo: text("error_info").optional,
});

function readPublishedChannels(wire: WireRecord) {
  const bridges = parseList(wire.published_bridge_threads, parsePublishedChannel);
  const channels = bridges.length ? bridges : parseList(wire.published_channels, parsePublishedChannel);
  return channels.length ? channels : null;
}

/** Each message has a list of its own, also an empty one. */
const list = <Value>(parse: (value: unknown) => Value | null, name: string) =>
  whole((wire) => parseList(wire[name], parse));

/** There as soon as its key was sent: null when nothing can be made of it. */
const sent = <Value>(read: (value: unknown) => Value | null | undefined, name: string) =>
  kind(read, (value) => value !== undefined)(name).nullable;

const activity = <Value>(types: ReadonlySet<unknown>, read: (value: unknown, type: unknown) => Value) =>
  whole((wire) =>
    types.has(wire.type) && isPresent(wire.activity_info) ? read(wire.activity_info, wire.type) : undefined,
  ).optional;

type SentMessage = Parsed<typeof parseSentMessage>;
const parseSentMessage = record({
  id: exactId("id").or(""),
  text: whole(({ text, type }) => asText(text) || fallbackText(asText(type))),
  type: kind(readMessageType)("type").or("message"),
  createdAt: timeOrNow("created_date"),
  updatedAt: kind(normalizeTimestampToMs)("updated_date").orNull,
  replyToId: exactId("replied_message_id").orNull,
  forwardedMessageId: exactId("forwarded_message_id").orNull,
  forwardedFrom: kind(mapForwardedFrom)("forwarded_from").orNull,
  mirror: sent(mapMessageMirror, "mirror"),
  systemNotification: sent(parseSystemNotification, "system"),
  callCard: activity(new Set(["call"]), parseCallCard),
  streamEvent: activity(THREAD_STREAM_EVENT_TYPES, (value, type) => {
    const change = asRecord(value);
    return parseStreamEvent(type === "thread_stream_added" ? change?.new_data : change?.old_data);
  }),
  sticker: sent(parseStickerRecord, "sticker"),
  attachments: list(parseMessageAttachment, "attachments"),
  webPage: sent(parseWebPagePreview, "web_page"),
  replyQuoteUnavailable: kind((value) => (value === true ? value : null))("reply_quote_unavailable").optional,
  /** The stream whose members alone see the message. */
  scopeStreamId: sent(normalizeWireId, "scope_stream_id"),
  replyQuote: sent(parseReplyQuote, "reply_quote"),
  threadOrigin: kind(parseThreadOrigin)("thread_origin").orNull,
  publishedChannels: whole(readPublishedChannels),
  isOutgoing: flag("is_outgoing").optional,
  reactions: list(parseReaction, "reactions"),
  reads: list(parseRead, "reads"),
  sequence: number("sequence").orNull,
  clientMarkerId: text("client_marker_id").orNull,
  /** As the service wrote it, in its own unit; null when unpinned. */
  pinnedAt: number("pinned_date").nullable,
});

/** A file of an unsent message whose bytes are gone, so that it must be chosen again. */
export interface MissingFile {
  name: string;
  size: number;
  lastModified: number;
  type: "file" | "media";
}

export type MessageStatus = "pending" | "failed" | "sent" | "delivered" | "read";

/**
 * One message, as lists, caches and rows know it. Operations build new records and never change one.
 * An optional field exists only when the service sent its key: a merge then takes it, null included,
 * and keeps what it knows of a field that is not there.
 */
export interface ThreadMessage extends SentMessage {
  /** Missing until the service confirms a message sent from here. */
  serverId?: string;
  threadId: string;
  /** Empty when the author has no valid id. */
  authorId: MemberId;
  authorName: string;
  authorAvatarUrl: string | null;
  authorDigitalUserId: string | null;
  authorDigitalUserName: string | null;
  authorKind?: AuthorKind;
  channelId: string | null;
  contactId: string | null;
  /** Only in the dialogs of bridges. */
  outside?: OutsideContent;
  status: MessageStatus;
  /** From a list or an event that carries only a part of the message. */
  isPartial: boolean;

  /** Known only to this client. */
  clientId?: string;
  /** The order of the messages sent from here. */
  sendSeq?: number;
  /** Why sending failed, in words. */
  error?: string;
  missingFiles?: MissingFile[];
  /** Says that the message is gone. */
  deleted?: true;
}

/** A row of an answer. Null for what has no id, so that it can't stand in a list. */
export function parseThreadMessage(dto: unknown, threadId: string): ThreadMessage | null {
  return toIdString(asRecord(dto)?.id) ? mapDtoToThreadMessage(dto, threadId) : null;
}

export function mapDtoToThreadMessage(dto: unknown, threadId: string): ThreadMessage {
  const wire = asRecord(dto) ?? {};
  // None of its fields is needed, so there always is a record.
  const message = parseSentMessage(wire) as SentMessage;
  const { kind, ...author } = readMessageAuthor(wire.author);
  return {
    ...message,
    serverId: message.id,
    threadId,
    authorId: author.id,
    authorName: author.name || (kind === "bridge_user" ? "" : nameOfNameless(author.id)),
    authorAvatarUrl: author.avatarUrl,
    authorDigitalUserId: author.digitalUserId,
    authorDigitalUserName: author.digitalUserName,
    ...(kind && { authorKind: kind }),
    channelId: author.channelId,
    contactId: author.contactId,
    status: "sent",
    isPartial: false,
  };
}

/** Only what nobody has written is the system's. */
const nameOfNameless = (authorId: string) => (authorId ? translate("Неизвестный") : "System");

/** Events and lists carry a message whole, wrapped, or in part. Null when there is none. */
export function mapPayloadToThreadMessage(payload: unknown, threadId: string): ThreadMessage | null {
  const wire = asRecord(payload);
  if (!wire) return null;
  const wrapped = parseThreadMessage(wire.message, threadId);
  if (wrapped) return wrapped;
  const last = asRecord(wire.last_message);
  if (last && isDated(last)) return mapPart(last, threadId);
  if (!isDated(wire) || !wire.author) return null;
  const isWhole = Array.isArray(wire.attachments) && typeof wire.id === "string" && isObject(wire.author);
  return isWhole ? mapDtoToThreadMessage(wire, threadId) : mapPart(wire, threadId);
}

/** Only what a part can be trusted with: a list that it lacks must not look like an empty one. */
const FIELDS_OF_PARTS = [
  "id",
  "text",
  "type",
  "created_date",
  "sequence",
  "client_marker_id",
  "author",
  "replied_message_id",
  "forwarded_message_id",
  "thread_origin",
  "pinned_date",
];

function mapPart(wire: WireRecord, threadId: string): ThreadMessage {
  const part = Object.fromEntries(FIELDS_OF_PARTS.map((name) => [name, wire[name]]));
  return { ...mapDtoToThreadMessage(part, threadId), isPartial: true };
}

const isDated = (wire: WireRecord) =>
  toIdString(wire.id) !== null && normalizeTimestampToMs(wire.created_date) !== null;

function readMessageType(value: unknown): string | null {
  const type = asText(value);
  if (type !== null && !KNOWN_MESSAGE_TYPES.has(type)) {
    console.warn(`[threadMessagesCache] Unknown message type from API: "${type}"`);
  }
  return type;
}

/** Users write their own texts; of everything else at least its kind is told. */
const fallbackText = (type: string | null) =>
  isUserMessageType(type) ? "" : systemEventFallbackText(type ?? "");
