import { type MessageAttachment, parseMessageAttachment } from "@/entities/attachments/records";
import { type MessageMirror, mapMessageMirror } from "@/entities/relations/records";
import { normalizeTimestampToMs } from "@/shared/lib/time";
import {
  asFilledText,
  asNonBlankText,
  asNumber,
  asRecord,
  asText,
  isObject,
  parseList,
  type WireRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { type AuthorKind, type ForwardedFrom, mapForwardedFrom, readMessageAuthor } from "./author";
import { type CallCard, parseCallCard } from "./callCard";
import { normalizePayloadId, type PayloadId } from "./payloads";
import { parseStickerRecord, type StickerRecord } from "./sticker";
import { parseSystemNotification, type SystemNotification } from "./systemNotification";
import { systemEventFallbackText } from "./systemTexts";
import { parseWebPagePreview, type WebPagePreview } from "./webPage";

export interface MessageReaction {
  reaction: string;
  userId: PayloadId;
  userName: string;
  reactionDate: number;
}

export interface MessageRead {
  userId: PayloadId;
  userName: string;
  readDate: number;
}

export interface ReplyQuote {
  text: string;
  offset: number;
}

/** What happened to a thread's place in a stream. */
export interface ThreadStreamEvent {
  streamId: string | null;
  streamName: string | null;
  statusName: string | null;
}

interface ThreadOrigin {
  originId: string;
  channelId?: string;
  channelName?: string;
  streamId?: string;
  streamTitle?: string;
}

const DELIVERY_STATUSES = ["PENDING", "DELIVERED", "FAILED"] as const;

interface PublishedChannel {
  channelId: string;
  channelName: string;
  threadId?: string;
  deliveryStatus?: (typeof DELIVERY_STATUSES)[number];
  errorInfo?: string;
}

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
export interface ThreadMessage {
  id: string;
  /** Missing until the service confirms a message sent from here. */
  serverId?: string;
  threadId: string;
  text: string;
  type: string;
  /** 0 when the author has no valid id. Compare with `wireIdsEqual`. */
  authorId: PayloadId;
  authorName: string;
  authorAvatarUrl: string | null;
  authorDigitalUserId: string | null;
  authorDigitalUserName: string | null;
  authorKind?: AuthorKind;
  channelId: number | null;
  contactId: number | null;
  createdAt: number;
  updatedAt: number | null;
  replyToId: string | null;
  forwardedMessageId: string | null;
  forwardedFrom: ForwardedFrom | null;
  mirror?: MessageMirror | null;
  systemNotification?: SystemNotification | null;
  callCard?: CallCard | null;
  streamEvent?: ThreadStreamEvent | null;
  sticker?: StickerRecord | null;
  attachments: MessageAttachment[];
  webPage?: WebPagePreview | null;
  replyQuoteUnavailable?: true;
  /** The stream whose members alone see the message. */
  scopeStreamId?: string | null;
  replyQuote?: ReplyQuote | null;
  status: MessageStatus;
  /** From a list or an event that carries only a part of the message. */
  isPartial: boolean;
  threadOrigin: ThreadOrigin | null;
  publishedChannels: PublishedChannel[] | null;
  isOutgoing?: boolean;
  reactions: MessageReaction[];
  reads: MessageRead[];
  sequence: number | null;
  clientMarkerId: string | null;
  /** As the service wrote it, in its own unit; null when unpinned. */
  pinnedAt?: number | null;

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
export function isUserMessageType(type: string | null | undefined): boolean {
  return !type || type === "message" || type === "digital_message";
}

/** The service's own notices stand in previews without a name. */
export function previewAuthorName(message: { type?: string | null; authorName?: string | null }): string {
  return message.type === SYSTEM_NOTIFICATION_MESSAGE_TYPE ? "" : (message.authorName ?? "");
}

/** A row of an answer. Null for what has no id, so that it can't stand in a list. */
export function parseThreadMessage(dto: unknown, threadId: string): ThreadMessage | null {
  return idText(asRecord(dto)?.id) ? mapDtoToThreadMessage(dto, threadId) : null;
}

export function mapDtoToThreadMessage(dto: unknown, threadId: string): ThreadMessage {
  const wire = asRecord(dto) ?? {};
  const id = idText(wire.id) ?? "";
  const type = readMessageType(wire.type);
  const author = readMessageAuthor(wire.author);
  const message: ThreadMessage = {
    id,
    serverId: id,
    threadId,
    text: asText(wire.text) || (isUserMessageType(type) ? "" : systemEventFallbackText(type)),
    type,
    authorId: author.id,
    authorName: author.name || "System",
    authorAvatarUrl: author.avatarUrl,
    authorDigitalUserId: author.digitalUserId,
    authorDigitalUserName: author.digitalUserName,
    channelId: author.channelId,
    contactId: author.contactId,
    createdAt: normalizeTimestampToMs(wire.created_date) ?? Date.now(),
    updatedAt: normalizeTimestampToMs(wire.updated_date),
    replyToId: idText(wire.replied_message_id),
    forwardedMessageId: idText(wire.forwarded_message_id),
    forwardedFrom: mapForwardedFrom(wire.forwarded_from),
    attachments: parseList(wire.attachments, parseMessageAttachment),
    status: "sent",
    isPartial: false,
    threadOrigin: parseThreadOrigin(wire.thread_origin),
    publishedChannels: parsePublishedChannels(wire),
    reactions: parseList(wire.reactions, parseReaction),
    reads: parseList(wire.reads, parseRead),
    sequence: asNumber(wire.sequence),
    clientMarkerId: asText(wire.client_marker_id),
  };
  if (author.kind) message.authorKind = author.kind;
  if (wire.mirror !== undefined) message.mirror = mapMessageMirror(wire.mirror);
  if (wire.system !== undefined) message.systemNotification = parseSystemNotification(wire.system);
  if (wire.activity_info !== undefined && wire.activity_info !== null) {
    if (type === "call") message.callCard = parseCallCard(wire.activity_info);
    if (THREAD_STREAM_EVENT_TYPES.has(type)) {
      message.streamEvent = parseThreadStreamEvent(type, wire.activity_info);
    }
  }
  if (wire.sticker !== undefined) message.sticker = parseStickerRecord(wire.sticker);
  if (wire.web_page !== undefined) message.webPage = parseWebPagePreview(wire.web_page);
  if (wire.reply_quote_unavailable === true) message.replyQuoteUnavailable = true;
  if (wire.scope_stream_id !== undefined) message.scopeStreamId = normalizeWireId(wire.scope_stream_id);
  if (wire.reply_quote !== undefined) message.replyQuote = parseReplyQuote(wire.reply_quote);
  if (typeof wire.is_outgoing === "boolean") message.isOutgoing = wire.is_outgoing;
  if (wire.pinned_date !== undefined) message.pinnedAt = asNumber(wire.pinned_date);
  return message;
}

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
function mapPart(wire: WireRecord, threadId: string): ThreadMessage {
  const part: WireRecord = {
    id: wire.id,
    text: wire.text,
    type: wire.type,
    created_date: wire.created_date,
    sequence: wire.sequence,
    client_marker_id: wire.client_marker_id,
    author: wire.author,
    replied_message_id: asText(wire.replied_message_id),
    forwarded_message_id: asText(wire.forwarded_message_id),
    thread_origin: wire.thread_origin,
  };
  if (wire.pinned_date === null || typeof wire.pinned_date === "number") part.pinned_date = wire.pinned_date;
  return { ...mapDtoToThreadMessage(part, threadId), isPartial: true };
}

const isDated = (wire: WireRecord) =>
  Boolean(wire.id && idText(wire.id)) && normalizeTimestampToMs(wire.created_date) !== null;

function readMessageType(value: unknown): string {
  const type = asText(value) ?? "message";
  if (!KNOWN_MESSAGE_TYPES.has(type)) {
    console.warn(`[threadMessagesCache] Unknown message type from API: "${type}"`);
  }
  return type;
}

function parseReaction(value: unknown): MessageReaction | null {
  const wire = asRecord(value);
  const reaction = asText(wire?.reaction);
  if (!wire || !reaction) return null;
  return {
    reaction,
    ...readPerson(wire),
    reactionDate: normalizeTimestampToMs(wire.reaction_date) ?? Date.now(),
  };
}

function parseRead(value: unknown): MessageRead | null {
  const wire = asRecord(value);
  return wire && { ...readPerson(wire), readDate: normalizeTimestampToMs(wire.read_date) ?? Date.now() };
}

function readPerson(wire: WireRecord): { userId: PayloadId; userName: string } {
  return { userId: normalizePayloadId(wire.user_id) ?? "", userName: asText(wire.user_name) ?? "" };
}

export function parseReplyQuote(value: unknown): ReplyQuote | null {
  const wire = asRecord(value);
  const text = asNonBlankText(wire?.text);
  const offset = asNumber(wire?.offset);
  return text && offset !== null && Number.isInteger(offset) && offset >= 0 ? { text, offset } : null;
}

function parseThreadStreamEvent(type: string, value: unknown): ThreadStreamEvent | null {
  const activity = asRecord(value);
  const wire = asRecord(type === "thread_stream_added" ? activity?.new_data : activity?.old_data);
  return (
    wire && {
      streamId: normalizeWireId(wire.stream_id),
      streamName: asFilledText(wire.stream_name),
      statusName: asFilledText(wire.status_name),
    }
  );
}

function parseThreadOrigin(value: unknown): ThreadOrigin | null {
  const wire = asRecord(value);
  const originId = idText(wire?.id);
  if (!wire || !originId) return null;
  const bridge = asRecord(wire.bridge);
  const channel = asRecord(wire.channel);
  const stream = asRecord(wire.stream);
  return withoutAbsent({
    originId,
    channelId: idText(bridge?.id) ?? idText(channel?.id) ?? undefined,
    channelName: asText(bridge?.name) ?? asText(channel?.name) ?? undefined,
    streamId: idText(stream?.id) ?? undefined,
    streamTitle: asText(stream?.name) ?? asText(stream?.title) ?? undefined,
  });
}

function parsePublishedChannels(wire: WireRecord): PublishedChannel[] | null {
  const bridges = parseList(wire.published_bridge_threads, (value) => {
    const entry = asRecord(value);
    const bridge = asRecord(entry?.bridge);
    const channelId = asText(bridge?.id);
    if (!entry || !channelId) return null;
    return withoutAbsent<PublishedChannel>({
      channelId,
      channelName: asText(bridge?.name) ?? "",
      threadId: asText(entry.thread_id) ?? undefined,
      deliveryStatus: DELIVERY_STATUSES.find((status) => status === entry.delivery_status),
      errorInfo: asText(entry.error_info) ?? undefined,
    });
  });
  if (bridges.length) return bridges;
  const channels = parseList(wire.published_channels, (value) => {
    const entry = asRecord(value);
    const channel = asRecord(entry?.channel);
    const channelId = idText(channel?.id);
    const channelName = asText(channel?.name);
    if (!channelId || channelName === null) return null;
    return withoutAbsent<PublishedChannel>({
      channelId,
      channelName,
      threadId: asText(entry?.thread_id) ?? undefined,
    });
  });
  return channels.length ? channels : null;
}

/** As written, unlike an id that is normalised for comparing. */
function idText(value: unknown): string | null {
  return asText(value) || (asNumber(value)?.toString() ?? null);
}
