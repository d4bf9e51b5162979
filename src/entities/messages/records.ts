import type { MessageAttachment } from "@/entities/attachments/records";
import type { MessageMirror } from "@/entities/relations/records";
import type { AuthorKind, ForwardedFrom } from "./author";
import type { CallCard } from "./callCard";
import type { PayloadId } from "./payloads";
import type { StickerRecord } from "./sticker";
import type { SystemNotification } from "./systemNotification";
import type { WebPagePreview } from "./webPage";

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

export interface ThreadOrigin {
  originId: string;
  channelId?: string;
  channelName?: string;
  streamId?: string;
  streamTitle?: string;
}

export interface PublishedChannel {
  channelId: string;
  channelName: string;
  threadId?: string;
  deliveryStatus?: "PENDING" | "DELIVERED" | "FAILED";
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

export function mapDtoToThreadMessage(_dto: unknown, _threadId: string): ThreadMessage {
  throw new Error("not there yet");
}

export function mapPayloadToThreadMessage(_payload: unknown, _threadId: string): ThreadMessage | null {
  throw new Error("not there yet");
}
