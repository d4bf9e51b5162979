import { Megaphone } from "lucide-react";
import { LINE_BELOW_CLASS } from "./bubbleLook";
import { OutsideDelivery } from "./laterParts";
import type { MessageRowProps } from "./messageRowProps";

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
      <p className={LINE_BELOW_CLASS}>
        <span className="truncate">{[origin, relationThreadTitle].filter(Boolean).join(" · ")}</span>
      </p>
    );
  }
  return publishedViaChannelName ? (
    <p className={LINE_BELOW_CLASS}>
      <Megaphone aria-hidden className="size-3" />
      <span className="truncate">#{publishedViaChannelName}</span>
    </p>
  ) : null;
}
