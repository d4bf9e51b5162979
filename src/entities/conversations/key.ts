/** By which rows, drafts and composers know a conversation. */
export const conversationKey = (teamId: string, threadId: string): string => `${teamId}:${threadId}`;

/** The thread's id may have colons of its own. */
export function splitConversationKey(key: string): { teamId: string; threadId: string } {
  const end = key.indexOf(":");
  return { teamId: key.slice(0, end), threadId: key.slice(end + 1) };
}
