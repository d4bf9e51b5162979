import type { LastMessage } from "@/entities/conversations/applyNews";
import { readConversation, tellConversation } from "@/entities/conversations/rows";
import { isActionBlockText } from "@/entities/messages/cardBlocks";
import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadRowMessage } from "@/entities/streams/threadRows";
import {
  messagePreviewLine,
  pickLatestPreviewMessage,
  toPreviewMessage,
} from "@/entities/team-overview/messagePreview";

/** The last one that lists show, of messages that this client holds. */
export function lastMessageAmong(
  messages: readonly (ThreadMessage & { status?: string })[],
): LastMessage | null {
  const latest = pickLatestPreviewMessage(messages.filter(({ status }) => status !== "failed"));
  if (!latest) return null;
  const { id, serverId, authorId, createdAt, reads } = latest;
  return {
    id: serverId ?? id,
    text: messagePreviewLine(latest),
    at: createdAt,
    authorId: authorId || null,
    readerIds: reads.map(({ userId }) => userId).filter((reader) => reader !== authorId),
  };
}

/** What lists of streams and their chats name; null for a message that shows no line. */
export function lastMessageOfRow(message: ThreadRowMessage): LastMessage | null {
  const { id, createdAt, author, text } = message;
  if (message.deleted || isActionBlockText(text) || !createdAt) return null;
  const line = messagePreviewLine(toPreviewMessage(message));
  return { id, text: line, at: createdAt, authorId: author?.userId ?? null, readerIds: [] };
}

/** The message's words may have been corrected since they were heard. */
export function tellLoaded(key: string, last: LastMessage): void {
  tellConversation(key, { is: "message", message: last });
  if (last.id) tellConversation(key, { is: "edited", id: last.id, text: last.text });
}

/** From a list that the service was asked for. */
export function tellListed(
  key: string,
  last: LastMessage | null,
  { askedAt, wasActiveAt = last?.at ?? 0 }: { askedAt: number; wasActiveAt?: number },
): void {
  const activeAt = Math.max(readConversation(key).activeAt, wasActiveAt);
  tellConversation(key, { is: "answer", askedAt, last, activeAt });
}
