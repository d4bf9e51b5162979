import { useMutation } from "@tanstack/react-query";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import { type MessagePlace, requireScope } from "./messagePlace";

export const COMPLAINT_REASON_MAX = 1000;

/** Rejects when the complaint didn't arrive; the user was told. */
export function useMessageComplaint(
  place: MessagePlace,
): (messageId: string, reason: string) => Promise<void> {
  const { mutateAsync } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationKey: ["thread.complaint", place.scope?.teamId, place.scope?.threadId],
    async mutationFn({ messageId, reason }: { messageId: string; reason: string }) {
      const scope = requireScope(place, "complaint mutation");
      await place.adapter.commands.complain?.(scope, messageId, reason.trim().slice(0, COMPLAINT_REASON_MAX));
    },
    onSuccess: () => appToast.success(translate("Жалоба отправлена")),
    onError(error) {
      if (!isAbortError(error)) appToast.error(translate("Не удалось отправить жалобу"));
    },
  });
  return useStableCallback((messageId: string, reason: string) => mutateAsync({ messageId, reason }));
}
