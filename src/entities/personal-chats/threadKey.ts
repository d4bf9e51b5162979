import { conversationKey } from "@/entities/conversations/key";
import { type ThreadId, toThreadId } from "@/shared/lib/wire/ids";

const PREFIX = "personal-";

/**
 * The name of a personal chat among all conversations. The service that keeps these chats numbers them by itself, so a
 * chat of a workspace may have the same id.
 */
export const personalThreadKey = (chatId: string): ThreadId =>
  toThreadId(isPersonalThreadKey(chatId) ? chatId : PREFIX + chatId);

export const isPersonalThreadKey = (threadId: string): boolean => threadId.startsWith(PREFIX);

/** The id that the service and addresses know. */
export const personalChatIdOf = (threadKey: string): string => threadKey.slice(PREFIX.length);

/** Personal chats stand in no workspace. */
export const PERSONAL_SPACE = "";

/** For `readConversation` and drafts. */
export const personalConversationKey = (chatId: string): string =>
  conversationKey(PERSONAL_SPACE, personalThreadKey(chatId));
