import { normalizeWireId } from "./wireId";

declare const kind: unique symbol;
type Id<Kind extends string> = string & { readonly [kind]: Kind };

export type StreamId = Id<"stream">;
export type ThreadId = Id<"thread">;
export type ChatId = Id<"chat">;
export type TeamId = Id<"team">;
export type AgentId = Id<"agent">;
export type MessageId = Id<"message">;
/** Of a person, the same everywhere. Only the service gives them: no other text fits. */
export type PersonId = Id<"person">;
/** How a conversation or a workspace calls somebody. Any text fits, but no `PersonId`. */
export type MemberId = string & { readonly [kind]?: "member" };
/** Where both are found: a link, a mention, a record of older services. */
export type AnyPersonId = PersonId | MemberId;
/** Ids of the personal space. */
export type PersonalChatId = Id<"globalChat">;

const normalizing =
  <T extends string>() =>
  (value: unknown): T =>
    (normalizeWireId(value) ?? String(value)) as T;

export const toStreamId = normalizing<StreamId>();
export const toThreadId = normalizing<ThreadId>();
export const toChatId = normalizing<ChatId>();

/** These only change the type: the text stays as the service sent it. */
const naming =
  <T extends string>() =>
  (value: string): T =>
    value as T;

export const asTeamId = naming<TeamId>();
export const asAgentId = naming<AgentId>();
export const asMessageId = naming<MessageId>();
export const asMemberId = naming<MemberId>();
export const asPersonalChatId = naming<PersonalChatId>();
