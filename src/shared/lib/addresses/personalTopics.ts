/** Topics of the personal-messages socket. */
export const GLOBAL_USERS_USER_TOPIC = "global_users:user";
export const globalUsersThreadTopic = (chatId: string) => `global_users:thread:${chatId}`;
export const globalUsersThreadMessagesTopic = (chatId: string) =>
  `${globalUsersThreadTopic(chatId)}:messages`;
export const globalUsersDocumentTopic = (docId: string) => `global_users:document:${docId}`;

/** A new message to show a notification for; comes on the user's topic. */
export const GLOBAL_NOTIFICATION_EVENT = "toast_notification";
