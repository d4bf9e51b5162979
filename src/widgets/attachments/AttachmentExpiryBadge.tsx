import { Clock } from "lucide-react";
import {
  formatAttachmentTimeLeft,
  isAttachmentExpiringSoon,
  useAttachmentExpiry,
} from "@/entities/attachments/expiry";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface AttachmentExpiryBadgeProps {
  expiresAt?: number | null;
  /** "overlay" lies on a picture. */
  variant?: "inline" | "overlay";
}

const LOOKS = {
  inline: { idle: "text-bubble-meta", soon: "text-warning" },
  overlay: {
    idle: "absolute top-2 right-2 rounded-full bg-black/55 px-2 py-0.5 text-white",
    soon: "absolute top-2 right-2 rounded-full bg-warning-soft px-2 py-0.5 text-warning",
  },
};

/** How long a temporary file can still be had. */
export function AttachmentExpiryBadge({ expiresAt, variant = "inline" }: AttachmentExpiryBadgeProps) {
  const { t } = useI18n();
  const { isExpired, remainingMs } = useAttachmentExpiry(expiresAt);
  if (!expiresAt || isExpired || remainingMs === null) return null;
  const date = formatDate(expiresAt, { day: "numeric", month: "short", hour: "2-digit", minute: "2-digit" });
  const hint = t("Временный файл — удалится {{date}}", { date });
  return (
    <span
      data-attachment-expiry=""
      title={hint}
      className={mergeClassNames(
        "inline-flex shrink-0 items-center gap-1 text-tiny tabular-nums",
        LOOKS[variant][isAttachmentExpiringSoon(remainingMs) ? "soon" : "idle"],
      )}
    >
      <Clock aria-hidden className="size-3" />
      <span aria-hidden>{formatAttachmentTimeLeft(remainingMs, t)}</span>
      <span className="sr-only">{hint}</span>
    </span>
  );
}
