import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsCard } from "@/shared/ui/settings/SettingsCard";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { FORM_CLASS } from "./formClass";

export function StreamSettingsFormSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("common.loading")} className={FORM_CLASS}>
      <SettingsCard className="flex flex-col gap-3 p-4">
        <h2 className="font-semibold text-sm">{t("Название команды")}</h2>
        <Skeleton className="h-9 w-full rounded-lg" />
        <p className="text-muted-foreground text-xs">{t("Максимальное количество символов 50.")}</p>
      </SettingsCard>
      <SettingsCard className="flex flex-col gap-3 p-4">
        <h2 className="font-semibold text-sm">{t("Описание")}</h2>
        <SkeletonLine className="w-full" />
        <SkeletonLine className="w-4/5" />
        <SkeletonLine className="w-2/3" />
      </SettingsCard>
      <SettingsCard className="flex flex-col gap-3 p-4">
        <h2 className="font-semibold text-sm">{t("Администраторы")}</h2>
        {["w-40", "w-32"].map((width) => (
          <div key={width} className="flex items-center gap-2.5">
            <Skeleton className="size-8 rounded-full" />
            <SkeletonLine className={width} />
          </div>
        ))}
      </SettingsCard>
    </SkeletonRegion>
  );
}
