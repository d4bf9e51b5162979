import type { MessageLog } from "./messageLog.ts";

export type Json = Record<string, unknown>;

export type StreamRole = "OWNER" | "ADMIN" | "USER";

/** Who wrote or did something. */
export interface AuthorRef {
  kind: "user" | "digital_user" | "bridge_user";
  id: string;
  /** Only of people outside the service, who have no record. */
  name?: string;
  bridgeId?: string;
}

export interface Bot {
  id: string;
  key: string;
  name: string;
  avatarUrl: string | null;
  appId: string | null;
  capabilities: string[];
  createdAt: number;
}

/** What a file holds; made only when somebody asks. */
export interface FileContent {
  contentType: string;
  bytes(): Buffer;
}

export interface Attachment {
  id: string;
  type: "MEDIA" | "FILE" | "DOCUMENT" | "LINK" | "TAG";
  name: string;
  extension: string;
  /** Of a file whose bytes weren't kept. */
  size?: number;
  content: FileContent;
  width?: number;
  height?: number;
  uploadStatus?: "UPLOADED" | "UPLOADING" | "FAILED";
  expiresAt?: number;
}

interface Reaction {
  emoji: string;
  userId: string;
  at: number;
}

export interface ReplyQuote {
  text: string;
  offset: number;
}

export interface Message {
  id: string;
  sequence: number;
  type: string;
  text: string | null;
  author: AuthorRef | null;
  createdAt: number;
  updatedAt: number | null;
  /** What it said before each change, oldest first. */
  earlier?: { text: string; at: number }[];
  clientId: string | null;
  attachments: Attachment[];
  /** Files that are not listed: only the card of a call names them. */
  callFiles?: Attachment[];
  reactions: Reaction[];
  pinned: { at: number; by: string } | null;
  repliedId: string | null;
  /** Set: only members of this stream see the message. */
  scopeStreamId: string | null;
  /** People whom the text or the reply means; "all" for everybody. */
  mentions: string[];
  /** How a message looks outside; only in dialogs of bridges. */
  outside?: { format?: "HTML" | "MARKDOWN"; customData?: Json };
  /** What is only handed through, in the form that the wire has: sticker, web_page, system, activity_info … */
  extras: Json;
}

export interface Draft {
  text: string;
  repliedId: string | null;
  quote: ReplyQuote | null;
  updatedAt: number;
}

export type NotificationType = "ALL" | "PARTICIPATING" | "MENTIONS";

/** What one person has settled for one row of the sidebar. */
export interface PlaceState {
  markedUnread: boolean;
  archivedAt: number | null;
  notificationType: NotificationType | null;
  mutedUntil: number | null;
}

/** How far one person has read, and since when, oldest first; the last mark is where he stands. */
interface ReadMark {
  sequence: number;
  at: number;
}

export interface ThreadState extends PlaceState {
  reads: ReadMark[];
  draft: Draft | null;
  /** Own messages with reactions that their author hasn't seen. */
  unseenReactions: Set<string>;
}

export interface BotRole {
  id: string;
  role: "ADMIN" | "USER";
}

/** How a thread lies in one stream. */
export interface Placement {
  streamId: string;
  statusId: number | null;
  position: number;
}

type ThreadType = "STREAM_THREAD" | "PERSONAL_CHAT" | "GROUP_CHAT" | "SYSTEM_CHAT" | "BRIDGE_DIALOG";

export interface InviteKey {
  key: string;
  expiresAt: number;
  createdBy: string;
}

interface DocumentVersion {
  title: string;
  text: string;
  at: number;
  author: AuthorRef;
}

export interface Document {
  id: string;
  /** Oldest first; the last one is the document as it stands. */
  versions: DocumentVersion[];
  attachments: Attachment[];
}

export interface Thread {
  id: string;
  type: ThreadType;
  /** Null: a chat that is called after the people in it. */
  title: string | null;
  avatarUrl: string | null;
  createdAt: number;
  updatedAt: number;
  createdBy: string;
  userIds: string[];
  bots: BotRole[];
  agentIds: string[];
  log: MessageLog;
  states: Map<string, ThreadState>;
  /** Whoever has no own mark has read up to here: what was there before the world began. */
  readBefore: number;
  /** Sequence above which a person sees the history, for those who came later without it. */
  historyFrom: Map<string, { sequence: number; at: number }>;
  documents: Document[];
  /** `toldIn`: its first message, as long as only messages for one team have it. */
  tags: { id: string; tag: string; toldIn?: string }[];
  links: { id: string; link: string; messageId: string }[];
  apps: Json[];
  contactIds: number[];
  /** Conversations of channels that belong to it. */
  channelThreads: { channelId: string; threadId: string }[];
  inviteKeys: InviteKey[];
  callSettings: { recording: boolean; transcription: boolean; transcriptionModel: Json | null };
  /** Dialogs with people outside: the bridge that leads there. Its members are `userIds`. */
  outside: { bridgeId: string; dialogId: string } | null;
  /** Chats only; null: a chat without roles. */
  roles: { ownerId: string; adminIds: string[] } | null;
  /** Threads of streams only, from here on. */
  placements: Placement[];
  responsibleId: string | null;
  deadline: number | null;
  fields: Map<number, unknown>;
}

/** A conversation with people outside. What is said in it stands in its thread. */
export interface BridgeDialog {
  /** The dialog's name outside. */
  id: string;
  thread: Thread;
  /** Whether clients show it as a thread of their own, or might. */
  link: "linked" | "possible" | "none";
  icon: string | null;
  customData: Json;
  /** How far the outside has read. */
  peerRead: number;
  /** Ends what the app is doing now; null: it does nothing. */
  stopThinking: (() => void) | null;
  call: "ringing" | "active" | null;
  /** The next message doesn't get through. */
  failsNext: boolean;
}

export interface Bridge {
  id: string;
  name: string;
  description: string;
  avatarUrl: string | null;
  /** The app that opened it. */
  installationId: string;
  isBuilder: boolean;
  capabilities: string[];
  ownerId: string;
  adminIds: string[];
  /** Everybody in it, the owner and the admins too. */
  userIds: string[];
  bots: BotRole[];
  callSettings: Stream["callSettings"];
  /** Until when each member has muted it. */
  mutedUntil: Map<string, number>;
  /** By their names outside. */
  dialogs: Map<string, BridgeDialog>;
}

export interface ChannelMessage {
  id: string;
  author: { id: string; name: string; avatarUrl: string | null };
  text: string;
  createdAt: number;
  repliedId: string | null;
  attachments: Attachment[];
}

/** What one contact and the channel have said to each other. */
export interface ChannelThread {
  id: string;
  title: string;
  /** The thread of the workspace in which its calls are held. */
  linkedThreadId: string | null;
  /** Oldest first. */
  messages: ChannelMessage[];
  call: "ringing" | "active" | null;
}

/** A way for people from outside to write or call, as older services have it. */
export interface Channel {
  id: string;
  name: string;
  description: string;
  /** The channel's kind in the catalog. */
  globalId: string;
  /** Nobody named: it is open to all. */
  userIds: string[];
  agentIds: string[];
  adminIds: string[];
  /** Host and port of its pages. */
  address: string;
  threads: Map<string, ChannelThread>;
}

export interface Agent {
  id: string;
  globalId: string;
  name: string;
  description: string;
  adminIds: string[];
  /** Host and port of its pages. */
  address: string;
}

export interface Status {
  id: number;
  name: string;
  color: string;
  position: number;
  enabled: boolean;
  isDone: boolean;
}

export interface FieldOption {
  id: number;
  name: string;
  default: boolean;
  enabled: boolean;
  position: number;
}

export interface CustomField {
  id: number;
  name: string;
  type: string;
  enabled: boolean;
  isRequired: boolean;
  defaultValue: string;
  position: number;
  options: FieldOption[];
}

/** Of everybody in the stream. */
interface SavedFilter {
  id: string;
  name: string;
  filter: unknown[];
  createdAt: number;
}

export interface Stream {
  id: string;
  title: string;
  description: string;
  avatarUrl: string | null;
  position: number;
  isPrivate: boolean;
  isSystem: boolean;
  membersOnlyThreads: boolean;
  callSettings: { recording: boolean; videoRecording: boolean; transcription: boolean; model: Json | null };
  ownerId: string;
  adminIds: string[];
  /** Everybody in it, the owner and the admins too. */
  userIds: string[];
  bots: BotRole[];
  statuses: Status[];
  fields: CustomField[];
  savedFilters: SavedFilter[];
  inviteKeys: InviteKey[];
  createdAt: number;
  states: Map<string, PlaceState>;
  /** By person: the threads that he has pinned in it, with the moment. */
  pinnedThreads: Map<string, Map<string, number>>;
}

export interface Pin {
  itemType: string;
  itemId: string;
  folderId: string | null;
  at: number;
  position: number | null;
}

export interface Folder {
  id: string;
  kind: "ALL" | "USER";
  name: string;
  position: number;
  createdAt: number;
  updatedAt: number;
  items: { itemType: string; itemId: string; bridgeId?: string }[];
}

export interface RelationSide {
  type: "stream_thread" | "thread" | "chat" | "bridge_dialog";
  threadId: string;
  streamId?: string;
  bridgeId?: string;
  externalThreadId?: string;
}

export interface Relation {
  id: string;
  sides: [RelationSide, RelationSide];
  createdAt: number;
}

export interface Contact {
  id: number;
  name: string;
  fields: Json;
  threadId: string | null;
}

export interface PhoneBookEntry {
  phone: string;
  name: string;
  userId: string | null;
  invited: boolean;
}

export interface Sticker {
  id: string;
  packId: string;
  emojis: string[];
  format: "WEBP" | "WEBM";
  size: number;
  content: FileContent;
}

export interface StickerPack {
  id: string;
  shortName: string;
  title: string;
  authorId: string;
  stickers: Sticker[];
  isBlocked: boolean;
  /** Only its author sees a pack that isn't published. */
  review: { status: string; reason: string | null; number: number | null } | null;
  publishedAt: number | null;
  updatedAt: number;
}
