import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

/** In place of a bar and the rows that explain it. */
export function SharesSkeleton({ rows }: { rows: number }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загружаем…")}>
      <Skeleton className="mb-1.5 h-2 w-full rounded-full" />
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: all are alike
        <div key={row} className="flex h-12 items-center justify-between">
          <SkeletonLine className="w-28" />
          <SkeletonLine className="w-12" />
        </div>
      ))}
    </SkeletonRegion>
  );
}
