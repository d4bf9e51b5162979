export const GLOBAL_USERS_USER_TOPIC = "global_users:user";

/** Of the chat itself, its members and calls. */
export const globalUsersThreadTopic = (chatId: string) => `global_users:thread:${chatId}`;

export const globalUsersThreadMessagesTopic = (chatId: string) =>
  `${globalUsersThreadTopic(chatId)}:messages`;

/** What is written in a document, and by whom. */
export const globalUsersDocumentTopic = (documentId: string) => `global_users:document:${documentId}`;
