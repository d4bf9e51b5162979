import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import {
  getPersonalNotificationMode,
  type PersonalNotificationMode,
  setPersonalNotificationMode,
} from "@/entities/personal-chats/api";
import { personalChatsCache } from "@/entities/personal-chats/cache";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";

const queryKey = personalChatsCache.keys.notifications;

/** Which messages of all personal chats alert the viewer, where a chat says nothing else. */
export function usePersonalNotificationMode() {
  const client = useQueryClient();
  const { data, isLoading, isError } = useQuery<PersonalNotificationMode>({
    queryKey,
    queryFn: getPersonalNotificationMode,
    // Another device may have changed it, and nobody tells.
    refetchOnMount: "always",
    refetchOnWindowFocus: false,
  });
  const change = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: setPersonalNotificationMode,
    async onMutate(mode) {
      await client.cancelQueries({ queryKey });
      const before = client.getQueryData<PersonalNotificationMode>(queryKey);
      client.setQueryData(queryKey, mode);
      return before;
    },
    onSuccess: (mode) => client.setQueryData(queryKey, mode),
    onError(error, _, before) {
      if (before) client.setQueryData(queryKey, before);
      else void client.resetQueries({ queryKey });
      if (isAbortError(error)) return;
      appToast.error(globalUsersErrorMessage(error, translate("Не удалось изменить настройку уведомлений")));
    },
  });
  return {
    mode: data ?? "ALL",
    setMode(mode: PersonalNotificationMode) {
      if (!change.isPending) change.mutate(mode);
    },
    isLoading,
    isPending: change.isPending,
    isLoadFailed: isError,
    isChangeFailed: change.isError,
  };
}
