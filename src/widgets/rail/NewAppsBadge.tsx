import { useNewAppsCount } from "@/entities/apps/newAppsStore";
import { formatBadgeCount } from "@/shared/lib/format/badge";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** How many apps have come from elsewhere and were not looked at yet. */
export default function NewAppsBadge() {
  const { t } = useI18n();
  const count = useNewAppsCount();
  if (count === 0) return null;
  const label = t("Новых приложений: {{count}}", { count });
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className="absolute top-1.5 left-1/2 ml-1.5 flex h-4 min-w-4 items-center justify-center rounded-full bg-primary px-1 font-semibold text-2xs text-primary-foreground"
    >
      {formatBadgeCount(count)}
    </span>
  );
}
