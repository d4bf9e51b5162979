import { useMutation, useQueryClient } from "@tanstack/react-query";
import {
  clearPersonalChatNotifications,
  type PersonalNotificationMode,
  setPersonalChatNotifications,
} from "@/entities/personal-chats/api";
import { personalScope } from "@/entities/personal-chats/cache";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useThreadData } from "@/features/conversation/threadData";
import { NotificationLevelMenu } from "@/features/conversation-actions/NotificationLevelMenu";
import { chatNotificationOptions } from "@/features/conversation-actions/notificationLevels";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";

/** Which messages of the open personal chat alert the viewer. */
export function PersonalChatBell({ triggerClassName }: { triggerClassName?: string }) {
  const { t } = useI18n();
  const chatId = personalChatIdOf(useThreadData(({ place }) => place.threadId));
  const own = useThreadData(({ about }) => about.details?.notifications?.type);
  const { mutate, isPending } = useOwnMode(chatId);
  const options = chatNotificationOptions({
    isStreamThread: false,
    includeInherit: true,
    inheritedMode: null,
  });
  return (
    <NotificationLevelMenu
      options={options.map((option) =>
        option.value === "inherit" ? { ...option, description: t("Как в глобальных настройках") } : option,
      )}
      value={own === "ALL" ? "all" : own === "MENTIONS" ? "mentions" : "inherit"}
      onSelect={(choice) => mutate(choice === "inherit" ? null : choice === "mentions" ? "MENTIONS" : "ALL")}
      ariaLabel={t("Уведомления чата")}
      inheritValue="inherit"
      disabled={isPending}
      triggerClassName={triggerClassName}
    />
  );
}

/** Null: the mode of the whole personal space. */
function useOwnMode(chatId: string) {
  const { t } = useI18n();
  const client = useQueryClient();
  const scope = personalScope(chatId);
  const show = (type: PersonalNotificationMode | null) =>
    threadDetailsCache.patchDetailsNotifications(client, scope, { type });
  return useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: async (mode: PersonalNotificationMode | null) =>
      mode
        ? setPersonalChatNotifications(chatId, mode)
        : clearPersonalChatNotifications(chatId).then(() => null),
    async onMutate(mode) {
      await client.cancelQueries({ queryKey: threadDetailsCache.keys.detailsPrefix(scope) });
      const before = threadDetailsCache.readDetails(client, scope)?.notifications;
      show(mode);
      return before;
    },
    onSuccess: show,
    onError(error, mode, before) {
      show(before?.type === "ALL" || before?.type === "MENTIONS" ? before.type : null);
      if (isAbortError(error)) return;
      const failure = mode
        ? t("Не удалось изменить настройку уведомлений чата")
        : t("Не удалось сбросить настройку уведомлений чата");
      appToast.error(globalUsersErrorMessage(error, failure));
    },
  });
}
