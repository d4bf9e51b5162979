import { LayoutGrid } from "lucide-react";
import { useEffect } from "react";
import { isSharedInstallation } from "@/entities/apps/access";
import { markAllAppsSeen } from "@/entities/apps/newAppsStore";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { EmptyState } from "@/shared/ui/EmptyState";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { AppsGridSkeleton } from "@/shared/ui/placeholders/AppsGridSkeleton";
import { SubscriptionGlance } from "@/widgets/subscription/SubscriptionGlance";
import { MobileAppTile } from "./MobileAppTile";

/** On phones the installed apps of the workspace are a page of their own. */
export default function MobileAppsPage() {
  const { t } = useI18n();
  const { data: apps, isLoading, error, refetch } = useInstalledAppsQuery();
  const own = apps?.filter((app) => !isSharedInstallation(app)) ?? [];
  const shared = apps?.filter(isSharedInstallation) ?? [];
  useEffect(() => {
    if (apps) markAllAppsSeen();
  }, [apps]);
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Приложения")} showBack={false} />
      <div className="min-h-0 flex-1 overflow-y-auto px-3 pt-1 pb-[calc(84px+env(safe-area-inset-bottom))]">
        <SubscriptionGlance variant="compact" />
        {error && (
          <RefreshFailedBanner
            label={apps ? undefined : t("Не удалось загрузить")}
            onRetry={() => void refetch()}
          />
        )}
        {isLoading && <AppsGridSkeleton />}
        {apps && own.length === 0 && <EmptyState icon={LayoutGrid} title={t("Приложений пока нет")} />}
        <AppsGrid apps={own} />
        {shared.length > 0 && (
          <>
            <h2 className="mx-2 mt-2 border-t pt-3 font-medium text-muted-foreground text-xs">
              {t("Поделились со мной")}
            </h2>
            <AppsGrid apps={shared} />
          </>
        )}
      </div>
    </div>
  );
}

const AppsGrid = ({ apps }: { apps: readonly Installation[] }) => (
  <div className="grid grid-cols-3 pt-2">
    {apps.map((app) => (
      <MobileAppTile key={app.id} app={app} />
    ))}
  </div>
);
