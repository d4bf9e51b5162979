import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsCard } from "@/shared/ui/settings/SettingsCard";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

export function TeamSettingsSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("common.loading")} className="mx-auto w-full max-w-[820px]">
      <SettingsCard>
        {["w-40", "w-32", "w-48"].map((width) => (
          <div key={width} className="flex flex-col gap-3 p-4">
            <SkeletonLine className={width} />
            <Skeleton className="h-9 w-full rounded-lg" />
          </div>
        ))}
      </SettingsCard>
    </SkeletonRegion>
  );
}
