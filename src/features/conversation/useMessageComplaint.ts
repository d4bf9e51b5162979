import { useMutation } from "@tanstack/react-query";
import { createThreadMessageComplaint } from "@/entities/messages/api";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import { type ConversationAddress, requireThread } from "./conversationAddress";

export const COMPLAINT_REASON_MAX = 1000;

export function useMessageComplaint(address: ConversationAddress) {
  const { resource, streamId } = address;
  const { mutateAsync, isPending } = useMutation({
    mutationKey: ["thread.complaint", address.teamId, address.threadId],
    mutationFn({ messageId, reason }: { messageId: string; reason: string }) {
      const { teamId, threadId } = requireThread(address, "complaint mutation");
      const complaint = { reason: reason.trim().slice(0, COMPLAINT_REASON_MAX) };
      return createThreadMessageComplaint(teamId, threadId, messageId, complaint, { resource, streamId });
    },
    onSuccess: () => appToast.success(translate("Жалоба отправлена")),
    onError(error) {
      if (!isAbortError(error)) appToast.error(translate("Не удалось отправить жалобу"));
    },
  });
  const submitComplaint = useStableCallback((messageId: string, reason: string) =>
    mutateAsync({ messageId, reason }),
  );
  return { submitComplaint, isPending };
}
