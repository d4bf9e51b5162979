import type { QueryClient } from "@tanstack/react-query";
import { fetchPersonalChat, patchPersonalChat } from "@/entities/personal-chats/api";
import { personalChatsCache, personalScope } from "@/entities/personal-chats/cache";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { threadDetailsCache } from "@/entities/threads/cache";
import { isAbortError } from "@/shared/lib/async/abort";
import { runInTurn } from "@/shared/lib/async/runInTurn";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { mergeList } from "@/shared/lib/merge/mergeList";
import { appToast } from "@/shared/lib/toast";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Whom the service is told of: everybody but the viewer, who always stays. */
export function mergeGroupRoster({
  currentIds,
  selfId,
  addIds = [],
  removeIds = [],
}: {
  currentIds: readonly string[];
  selfId: MemberId | null;
  addIds?: readonly string[];
  removeIds?: readonly string[];
}): string[] {
  const left = new Set([selfId, ...removeIds]);
  return [...new Set([...currentIds, ...addIds])].filter((id) => !left.has(id));
}

interface GroupEdit {
  selfId: MemberId | null;
  /** Who was in it when the user chose. */
  seen: readonly string[];
  wanted: readonly string[];
}

/** Changes who is in a group. Rejects when the service refuses; the user has been told then. */
export async function changePersonalGroup(
  client: QueryClient,
  chatId: string,
  { selfId, seen, wanted }: GroupEdit,
): Promise<void> {
  try {
    const { title, users } = await runInTurn(`members|${chatId}`, async () => {
      const newest = (await fetchPersonalChat(chatId)).users.map(({ id }) => id);
      const currentIds = mergeList<string>(seen, wanted, newest, String);
      return patchPersonalChat(chatId, { user_ids: mergeGroupRoster({ currentIds, selfId }) });
    });
    threadDetailsCache.applyDetailsPatch(client, personalScope(chatId), { title, users });
    personalChatsCache.changeChat(client, chatId, (chat) => ({ ...chat, title, users }));
  } catch (error) {
    if (!isAbortError(error)) appToast.error(errorText(error));
    throw error;
  }
}

const errorText = (error: unknown): string =>
  extractErrorCode(error)?.toUpperCase() === "BLOCKED_BY_USER"
    ? translate("Кто-то из выбранных пользователей ограничил добавление в чаты — измените список.")
    : globalUsersErrorMessage(error, translate("Не удалось изменить группу"));
