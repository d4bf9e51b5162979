import { useQueryClient } from "@tanstack/react-query";
import { partWithChat } from "@/entities/drafts/offerDraft";
import { deletePersonalThread } from "@/entities/personal-chats/api";
import { personalChatsCache, personalScope } from "@/entities/personal-chats/cache";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { FarewellDialog } from "@/features/chat-lifecycle/FarewellDialog";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { meChatPath, mePath } from "@/shared/lib/routes/paths";
import { usePersonalDeleteRequestStore } from "./requestStores";

/** What the menus of personal chats ask for. */
export function PersonalFarewellDialog() {
  const { t } = useI18n();
  const client = useQueryClient();
  const remove = async (chatId: string) => {
    const { teamId, threadId } = personalScope(chatId);
    await partWithChat(teamId, threadId, () => deletePersonalThread(chatId));
    // A list that was asked for before would bring it back.
    await client.cancelQueries({ queryKey: personalChatsCache.keys.list });
    personalChatsCache.dropChat(client, chatId);
  };
  return (
    <FarewellDialog
      store={usePersonalDeleteRequestStore}
      title={t("Удалить чат?")}
      describe={({ title }) =>
        title
          ? t("Чат «{{title}}» и его сообщения станут недоступны. Это действие нельзя отменить.", { title })
          : t("Чат и его сообщения станут недоступны. Это действие нельзя отменить.")
      }
      confirmLabel={t("Удалить")}
      perform={({ chatId }) => remove(chatId)}
      errorText={(error) => globalUsersErrorMessage(error, t("Не удалось удалить чат"))}
      doneText={t("Чат удалён")}
      pathOf={({ chatId }) => meChatPath(chatId)}
      nextPath={mePath()}
    />
  );
}
