/*
 * Stands in for a grid of apps with six tiles in three columns. Even cells get the wider name, so
 * cell 0 has `w-16` and cell 1 has `w-12`.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

export function AppsGridSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка приложений")} className="grid grid-cols-3 gap-x-2 gap-y-4 px-1">
      {[0, 1, 2, 3, 4, 5].map((cell) => (
        <div key={cell} className="flex flex-col items-center gap-1.5">
          <Skeleton className="size-14 rounded-xl" />
          <SkeletonLine size="2xs" className={cell % 2 === 0 ? "w-16" : "w-12"} />
        </div>
      ))}
    </SkeletonRegion>
  );
}
