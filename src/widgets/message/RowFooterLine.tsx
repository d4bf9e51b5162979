import { Clock, Megaphone, RotateCw } from "lucide-react";
import { useOutsideDeliveryRetry } from "@/features/message-actions/useOutsideDeliveryRetry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MessageRowProps } from "./messageRowProps";

const LINE_CLASS = "mt-1 flex max-w-full items-center gap-1 text-muted-foreground text-tiny";

/** Under the bubble: where else the message is, or where it came from. */
export function RowFooterLine({
  message,
  thread,
  isLastInGroup = true,
  relationChannelName,
  relationStreamTitle,
  relationThreadTitle,
  publishedViaChannelName,
  canRetryDelivery,
}: MessageRowProps & { canRetryDelivery: boolean }) {
  if (thread.resource === "bridge_dialog") {
    const status = message.publishedChannels?.[0]?.deliveryStatus;
    return status === "PENDING" || status === "FAILED" ? (
      <OutsideDelivery
        thread={thread}
        messageId={message.id}
        hasFailed={status === "FAILED"}
        canRetry={canRetryDelivery}
      />
    ) : null;
  }
  if (!isLastInGroup) return null;
  const origin = relationChannelName ? `#${relationChannelName}` : relationStreamTitle;
  if (origin) {
    return (
      <p className={LINE_CLASS}>
        <span className="truncate">{[origin, relationThreadTitle].filter(Boolean).join(" · ")}</span>
      </p>
    );
  }
  return publishedViaChannelName ? (
    <p className={LINE_CLASS}>
      <Megaphone aria-hidden className="size-3" />
      <span className="truncate">#{publishedViaChannelName}</span>
    </p>
  ) : null;
}

function OutsideDelivery({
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
      <p className={LINE_CLASS}>
        <Clock aria-hidden className="size-3" />
        {t("Отправляется во внешний канал")}
      </p>
    );
  }
  return (
    <p className={`${LINE_CLASS} text-destructive`}>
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
