import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import { isAbortError } from "@/shared/lib/async/abort";
import { noLineText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { runMutation } from "@/shared/lib/query/runMutation";
import { appToast } from "@/shared/lib/toast";

export const COMPLAINT_REASON_MAX = 1000;

/** Rejects when the complaint didn't arrive; the user was told. */
export async function complain(place: MessagesPlace, messageId: string, reason: string): Promise<void> {
  const { client, adapter, scope } = place;
  await runMutation(client, {
    ...OWN_ERROR_MUTATION,
    mutationFn: async () =>
      adapter.commands.complain?.(scope, messageId, reason.trim().slice(0, COMPLAINT_REASON_MAX)),
    onSuccess: () => appToast.success(translate("Жалоба отправлена")),
    onError(error) {
      if (!isAbortError(error)) appToast.error(noLineText(error) ?? translate("Не удалось отправить жалобу"));
    },
  });
}
