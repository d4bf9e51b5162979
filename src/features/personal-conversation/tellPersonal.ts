import type { QueryClient } from "@tanstack/react-query";
import { readConversation, tellConversation } from "@/entities/conversations/rows";
import type { UserThreadMessage } from "@/entities/messages/payloads";
import { personalChatsCache } from "@/entities/personal-chats/cache";
import { personalMentionLookup } from "@/entities/personal-chats/mentionNames";
import type { PersonalChat } from "@/entities/personal-chats/records";
import { personalConversationKey } from "@/entities/personal-chats/threadKey";
import {
  messagePreviewLine,
  type PreviewMessage,
  toPreviewMessage,
} from "@/entities/team-overview/messagePreview";
import type { MemberId } from "@/shared/lib/wire/ids";

/** What isn't named stays; a mention without a number is one more. The total follows the chat. */
export function tellPersonalUnread(
  client: QueryClient,
  chatId: string,
  { unread, mentions }: { unread?: number; mentions?: number | null },
): void {
  const key = personalConversationKey(chatId);
  const before = readConversation(key);
  tellConversation(key, {
    is: "counted",
    unread,
    ...(mentions !== undefined && { mentions: Math.max(0, mentions ?? before.mentions + 1) }),
  });
  personalChatsCache.addToUnreadTotal(client, readConversation(key).unread - before.unread);
}

export function tellPersonalMessage(
  client: QueryClient,
  { threadId: chatId, message }: UserThreadMessage,
  viewerId: MemberId | null,
): void {
  const { id, author, readerIds, writtenAt } = message;
  const key = personalConversationKey(chatId);
  const before = readConversation(key);
  const at = writtenAt ?? Date.now();
  const listed = { ...message, authorName: author.userName, createdAt: null };
  const text = lineOf(client, chatId, listed) || null;
  tellConversation(key, { is: "message", message: { id, text, at, authorId: author.userId, readerIds } });
  // An event that is repeated, or late, has been counted.
  if (author.userId === viewerId || before.last?.id === id || at <= before.activeAt) return;
  tellPersonalUnread(client, chatId, { unread: before.unread + 1 });
}

/** The last message of a chat may have been corrected. */
export function tellPersonalChat(client: QueryClient, { id: chatId, lastMessage }: PersonalChat): void {
  if (!lastMessage) return;
  const text = lineOf(client, chatId, toPreviewMessage(lastMessage));
  if (text) tellConversation(personalConversationKey(chatId), { is: "edited", id: lastMessage.id, text });
}

const lineOf = (client: QueryClient, chatId: string, message: PreviewMessage): string =>
  messagePreviewLine(message, { withoutText: "", resolveName: personalMentionLookup(client, chatId) });
