import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Something is new, or was marked so, that has no number. */
export function UnreadDot() {
  const { t } = useI18n();
  return (
    <span
      role="img"
      aria-label={t("Помечен непрочитанным")}
      data-testid="sidebar-row-marked-unread"
      className="size-2.5 shrink-0 rounded-full bg-unread"
    />
  );
}
