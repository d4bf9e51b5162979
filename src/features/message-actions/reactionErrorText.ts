import { blockErrorMessage } from "@/entities/users/texts";
import { translate } from "@/shared/lib/i18n/translate";
import { readAckReasonLower } from "@/shared/lib/realtime/pushResults";
import type { PushResult } from "@/shared/lib/realtime/topicEvents";

export function reactionErrorText({ status, payload }: PushResult): string {
  const reason = status === "ack_error" ? readAckReasonLower(payload) : null;
  const blockText = blockErrorMessage(reason);
  if (blockText) return blockText;
  if (reason === "access_denied") return translate("Нет доступа к чату");
  if (reason === "stream_temporarily_unavailable") {
    return translate("Команда временно недоступна. Попробуйте позже.");
  }
  return translate("Не удалось обновить реакцию");
}
