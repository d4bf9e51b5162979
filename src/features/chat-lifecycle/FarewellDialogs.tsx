import { useQueryClient } from "@tanstack/react-query";
import { deleteChat, leaveChat } from "@/entities/chats/membership";
import { chatRoleErrorMessage } from "@/entities/chats/texts";
import { partWithChat } from "@/entities/drafts/offerDraft";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { viewerIn } from "@/entities/team-overview/viewerIn";
import { leaveGuestThread } from "@/entities/threads/api";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { chatPath, streamChatPath } from "@/shared/lib/routes/paths";
import { isAccessDeniedError } from "@/shared/lib/session/errors";
import { FarewellDialog } from "./FarewellDialog";
import {
  useDeleteChatRequestStore,
  useGuestThreadLeaveRequestStore,
  useLeaveChatRequestStore,
} from "./farewellRequests";

/** What the menus of chats ask for: to delete one, to leave one, to leave one as a guest. */
export default function FarewellDialogs() {
  const { t } = useI18n();
  const client = useQueryClient();
  return (
    <>
      <FarewellDialog
        store={useDeleteChatRequestStore}
        title={t("Удалить чат?")}
        describe={({ title }) =>
          title
            ? t("Чат «{{title}}» и его сообщения станут недоступны. Это действие нельзя отменить.", { title })
            : t("Чат и его сообщения станут недоступны. Это действие нельзя отменить.")
        }
        confirmLabel={t("Удалить")}
        perform={(chat) => deleteChat(client, chat)}
        errorText={(error) => chatRoleErrorMessage(error, t("Не удалось удалить чат"))}
        doneText={t("Чат удалён")}
        pathOf={({ chatId }) => chatPath(chatId)}
      />
      <FarewellDialog
        store={useLeaveChatRequestStore}
        title={t("Выйти из чата?")}
        describe={({ title }) =>
          t("Вы перестанете получать сообщения чата «{{title}}». Вернуться можно только по приглашению.", {
            title,
          })
        }
        confirmLabel={t("Выйти")}
        perform={(chat) => leaveChat(client, chat, viewerIn(chat.teamId))}
        errorText={(error) => chatRoleErrorMessage(error, t("Не удалось выйти из чата"))}
        doneText={t("Вы вышли из чата")}
        pathOf={({ chatId }) => chatPath(chatId)}
      />
      <FarewellDialog
        store={useGuestThreadLeaveRequestStore}
        title={t("Выйти из чата?")}
        describe={({ title }) =>
          t("Чат «{{title}}» пропадёт из списка чатов. Вернуть вас в него может администратор команды.", {
            title,
          })
        }
        confirmLabel={t("Выйти")}
        perform={async ({ teamId, streamId, threadId }) => {
          await partWithChat(teamId, threadId, () =>
            leaveGuestThread(teamId, streamId, threadId).catch(unlessGone),
          );
          teamOverviewCache.removeGuestThreads(client, { teamId }, [threadId]);
        }}
        errorText={(error) =>
          isAccessDeniedError(error)
            ? t("Вы уже участник команды: чат теперь в ней, гостевого выхода нет.")
            : t("Не удалось выйти из чата. Попробуйте ещё раз.")
        }
        doneText={t("Вы вышли из чата")}
        pathOf={({ streamId, threadId }) => streamChatPath(streamId, threadId)}
      />
    </>
  );
}

/** Whoever is out already has what he wanted. */
function unlessGone(error: unknown): void {
  if (!(error instanceof ApiError) || error.status !== 404) throw error;
}
