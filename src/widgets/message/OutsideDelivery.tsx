import { Clock, RotateCw } from "lucide-react";
import { useOutsideDeliveryRetry } from "@/features/message-actions/useOutsideDeliveryRetry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LINE_BELOW_CLASS } from "./bubbleLook";
import type { MessageRowProps } from "./messageRowProps";

/** Of a message that isn't with the people outside yet. */
export default function OutsideDelivery({
  thread: { teamId, id },
  messageId,
  hasFailed,
  canRetry,
}: {
  thread: MessageRowProps["thread"];
  messageId: string;
  hasFailed: boolean;
  canRetry: boolean;
}) {
  const { t } = useI18n();
  const { retry, isRetrying } = useOutsideDeliveryRetry({ teamId, threadId: id, messageId });
  if (!hasFailed) {
    return (
      <p className={LINE_BELOW_CLASS}>
        <Clock aria-hidden className="size-3" />
        {t("Отправляется во внешний канал")}
      </p>
    );
  }
  return (
    <p className={`${LINE_BELOW_CLASS} text-destructive`}>
      {t("Не доставлено")}
      {canRetry && (
        <button
          type="button"
          disabled={isRetrying}
          className="relative ml-1 flex items-center gap-1 rounded-xs font-medium outline-none after:absolute after:-inset-2 hover:underline focus-visible:focus-ring disabled:opacity-45"
          onClick={retry}
        >
          <RotateCw aria-hidden className="size-3" />
          {t("Повторить")}
        </button>
      )}
    </p>
  );
}
