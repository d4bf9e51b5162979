import { normalizeWireId } from "./wireId";

declare const kind: unique symbol;
type Id<Kind extends string> = string & { readonly [kind]: Kind };

export type StreamId = Id<"stream">;
export type ThreadId = Id<"thread">;
export type ChatId = Id<"chat">;
export type ChannelId = Id<"channel">;
export type TeamId = Id<"team">;
export type UserId = Id<"user">;
export type ContactId = Id<"contact">;
export type AgentId = Id<"agent">;
export type DocId = Id<"doc">;
export type MessageId = Id<"message">;
/** Ids of the personal space. */
export type GlobalChatId = Id<"globalChat">;
export type GlobalMessageId = Id<"globalMessage">;
export type GlobalDocId = Id<"globalDoc">;
export type GlobalAttachmentId = Id<"globalAttachment">;

const normalizing =
  <T extends string>() =>
  (value: unknown): T =>
    (normalizeWireId(value) ?? String(value)) as T;

export const toStreamId = normalizing<StreamId>();
export const toThreadId = normalizing<ThreadId>();
export const toChatId = normalizing<ChatId>();
export const toChannelId = normalizing<ChannelId>();

/** These only change the type: the text stays as the service sent it. */
const naming =
  <T extends string>() =>
  (value: string): T =>
    value as T;

export const asTeamId = naming<TeamId>();
export const asUserId = naming<UserId>();
export const asContactId = naming<ContactId>();
export const asAgentId = naming<AgentId>();
export const asDocId = naming<DocId>();
export const asMessageId = naming<MessageId>();
export const asGlobalChatId = naming<GlobalChatId>();
export const asGlobalMessageId = naming<GlobalMessageId>();
export const asGlobalDocId = naming<GlobalDocId>();
export const asGlobalAttachmentId = naming<GlobalAttachmentId>();
