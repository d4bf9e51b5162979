import { Phone, PhoneCall } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** A telephone call in a conversation: one that rings, or one that runs. */
export function SipCallIndicator({ state }: { state: string }) {
  const { t } = useI18n();
  const isRinging = state === "ringing";
  const Icon = isRinging ? Phone : PhoneCall;
  return (
    <span
      role="img"
      aria-label={isRinging ? t("Входящий SIP-звонок") : t("Активный SIP-звонок")}
      className={`relative flex size-5 shrink-0 items-center justify-center rounded-full ${
        isRinging ? "bg-warning-soft text-warning" : "bg-success-soft text-success"
      }`}
    >
      {isRinging && <span className="absolute inset-0 animate-ping rounded-full bg-warning/30" />}
      <Icon aria-hidden className={isRinging ? "size-3 animate-pulse" : "size-3"} />
    </span>
  );
}
