import type { QueryClient } from "@tanstack/react-query";
import { patchGlobalChat } from "@/entities/personal-chats/api";
import { globalChatsCache, personalScope } from "@/entities/personal-chats/cache";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { threadDetailsCache } from "@/entities/threads/cache";
import { isAbortError } from "@/shared/lib/async/abort";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

/** Whom the service is told of: everybody but the viewer, who always stays. */
export function mergeGroupRoster({
  currentIds,
  selfId,
  addIds = [],
  removeIds = [],
}: {
  currentIds: readonly string[];
  selfId: string | null;
  addIds?: readonly string[];
  removeIds?: readonly string[];
}): string[] {
  const left = new Set([selfId, ...removeIds]);
  return [...new Set([...currentIds, ...addIds])].filter((id) => !left.has(id));
}

/** Renames a group at once, or changes who is in it. Rejects when the service refuses; the user has been told then. */
export async function changeGlobalGroup(
  client: QueryClient,
  chatId: string,
  patch: Parameters<typeof patchGlobalChat>[1],
): Promise<void> {
  const details = threadDetailsCache.readDetails(client, personalScope(chatId));
  const known = details ?? globalChatsCache.readChats(client).find(({ id }) => id === chatId);
  const { title } = patch;
  if (title) show(client, chatId, { title });
  try {
    const { title, users } = await patchGlobalChat(chatId, patch);
    show(client, chatId, { title, users });
  } catch (error) {
    // Only the name: others may have changed the rest meanwhile.
    if (title && known) show(client, chatId, { title: known.title });
    if (!isAbortError(error)) appToast.error(errorText(error));
    throw error;
  }
}

function show(
  client: QueryClient,
  chatId: string,
  fields: Parameters<typeof threadDetailsCache.applyDetailsPatch>[2],
): void {
  threadDetailsCache.applyDetailsPatch(client, personalScope(chatId), fields);
  globalChatsCache.changeChat(client, chatId, (chat) => ({
    ...chat,
    title: fields.title ?? chat.title,
    users: fields.users ?? chat.users,
  }));
}

const errorText = (error: unknown): string =>
  extractErrorCode(error)?.toUpperCase() === "BLOCKED_BY_USER"
    ? translate("Кто-то из выбранных пользователей ограничил добавление в чаты — измените список.")
    : globalUsersErrorMessage(error, translate("Не удалось изменить группу"));
