import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";

/** Why no app of the market can be opened or launched: which of them the viewer has isn't known. */
export function OwnAppsFailure() {
  const { t } = useI18n();
  const { data, error, refetch } = useInstalledAppsQuery();
  if (data || !error) return null;
  return (
    <RefreshFailedBanner
      label={t("Не удалось загрузить ваши приложения")}
      onRetry={() => void refetch()}
      className="mb-3"
    />
  );
}
