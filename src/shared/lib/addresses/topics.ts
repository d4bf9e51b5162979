import { toChatId, toStreamId, toThreadId } from "../wire/ids";
import { normalizeWireId } from "../wire/wireId";
import { bridgeIdOfDialogThread } from "./bridgeDialogs";
import { streamScopeOf, type ThreadResource } from "./threadPaths";

type Id = string;

export const teamUserTopic = () => "team:user";
export const chatsUserTopic = () => "chats:user";
export const appsUserTopic = () => "apps:user";
export const billingUserTopic = () => "billing:user";

/** Of a channel outside of the workspace. */
export const channelMessagesTopic = (channelId: Id) => `team:channels:${channelId.toLowerCase()}:messages`;

export function streamTopic(streamId: Id | null | undefined): string | null {
  const id = normalizeWireId(streamId);
  return id && `team:stream:${id}`;
}

export function streamSubtopic(streamId: Id | null | undefined, subtype: string): string | null {
  const topic = streamTopic(streamId);
  return topic && `${topic}:${subtype}`;
}

const teamThreadTopic = (threadId: Id) => `team:thread:${toThreadId(threadId)}`;
const streamThreadTopic = (streamId: Id, threadId: Id) =>
  `team:stream:${toStreamId(streamId)}:thread:${toThreadId(threadId)}`;
const chatThreadTopic = (chatId: Id) => `chats:thread:${toChatId(chatId)}`;
/** Carries the dialog's messages too. */
const bridgeDialogTopic = (bridgeId: Id, threadId: Id) =>
  `team:bridges:${bridgeId.toLowerCase()}:dialogs:${toThreadId(threadId)}`;

/** The thread's own events: its title, people, calls. */
export function threadTopicFor(
  resource: ThreadResource,
  threadId: Id,
  streamId: Id | null | undefined,
): string {
  if (resource === "chat") return chatThreadTopic(threadId);
  const bridgeId = resource === "bridge_dialog" ? bridgeIdOfDialogThread(threadId) : null;
  if (bridgeId) return bridgeDialogTopic(bridgeId, threadId);
  const stream = streamScopeOf({ resource, streamId });
  return stream ? streamThreadTopic(stream, threadId) : teamThreadTopic(threadId);
}

export function threadMessagesTopicFor(
  resource: ThreadResource,
  threadId: Id,
  streamId: Id | null | undefined,
): string {
  const topic = threadTopicFor(resource, threadId, streamId);
  return parseBridgeDialogTopic(topic) ? topic : `${topic}:messages`;
}

export interface ThreadTopic {
  threadId: string;
  contour: "stream" | "chat";
  streamId: string | null;
}

/** Topics of messages are none. */
export function parseThreadTopic(topic: string): ThreadTopic | null {
  const inStream = /^team:stream:([^:]*):thread:([^:]*)$/.exec(topic.trim());
  if (inStream) {
    const streamId = normalizeWireId(inStream[1]);
    const threadId = normalizeWireId(inStream[2]);
    return streamId && threadId ? { threadId, contour: "stream", streamId } : null;
  }
  const alone = /^(team|chats):thread:([^:]*)$/.exec(topic.trim());
  const threadId = normalizeWireId(alone?.[2]);
  return threadId ? { threadId, contour: alone?.[1] === "chats" ? "chat" : "stream", streamId: null } : null;
}

export function parseBridgeDialogTopic(topic: string): { bridgeId: string; threadId: string } | null {
  const [, bridgeId, threadId] = /^team:bridges:([^:]+):dialogs:([^:]+)$/.exec(topic) ?? [];
  return bridgeId && threadId ? { bridgeId, threadId } : null;
}

/** A topic made from an id that was never set. */
export const STALE_TOPIC_PATTERN =
  /^(?:(?:team|chats):thread:(?:0|undefined|null|NaN)|team:stream:(?:[^:]*:)?thread:(?:0|undefined|null|NaN)|team:stream:(?:0|undefined|null|NaN):thread:[^:]+)(?=:|$)/;

/** Followed by the uuid of a person. */
export const PRESENCE_TOPIC_PREFIX = "team:presence:";
