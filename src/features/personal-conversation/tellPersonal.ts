import type { QueryClient } from "@tanstack/react-query";
import { readConversation, tellConversation } from "@/entities/conversations/rows";
import type { UserThreadMessage } from "@/entities/messages/payloads";
import { globalChatsCache } from "@/entities/personal-chats/cache";
import { personalConversationKey, personalThreadKey } from "@/entities/personal-chats/threadKey";
import { isThreadOpen } from "@/entities/threads/openThreads";
import { messagePreviewLine } from "@/features/sidebar-items/messagePreview";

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
    unread: unread ?? before.unread,
    ...(mentions !== undefined && { mentions: Math.max(0, mentions ?? before.mentions + 1) }),
    isOpen: isThreadOpen(personalThreadKey(chatId)),
  });
  globalChatsCache.addToUnreadTotal(client, readConversation(key).unread - before.unread);
}

export function tellPersonalMessage(
  client: QueryClient,
  { threadId: chatId, message }: UserThreadMessage,
  viewerId: string | undefined,
): void {
  const { id, author, readerIds, writtenAt } = message;
  const key = personalConversationKey(chatId);
  const before = readConversation(key);
  const at = writtenAt ?? Date.now();
  const listed = { ...message, authorName: author.userName, createdAt: null };
  const text = messagePreviewLine(listed, { withoutText: "" }) || null;
  tellConversation(key, { is: "message", message: { id, text, at, authorId: author.userId, readerIds } });
  // An event that is repeated, or late, has been counted.
  if (author.userId === viewerId || before.last?.id === id || at <= before.activeAt) return;
  tellPersonalUnread(client, chatId, { unread: before.unread + 1 });
}
