/*
 * Imitates the loaded page while the subscription is on its way: one card for the viewer's plan,
 * and one with a few plan rows.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

/**
 * One placeholder row for each width. The width is also the React key, so the entries must differ.
 * They are whole class names because Tailwind finds classes by scanning the source, and would miss
 * a name put together at run time.
 */
const PLANS = ["w-20", "w-28", "w-24"];

export function SubscriptionSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загружаем подписку")} className="flex flex-col gap-3">
      <PageCard className="flex flex-col gap-4">
        <p className="text-muted-foreground text-xs">{t("Ваш план")}</p>
        <SkeletonLine size="xl" className="w-36" />
        <Skeleton className="h-2 w-full rounded-full" />
        <SkeletonLine className="w-56" />
      </PageCard>
      <p className="px-1 pt-3 font-semibold text-base">{t("Планы")}</p>
      <PageCard className="flex flex-col gap-8">
        {PLANS.map((width) => (
          <div key={width} className="flex items-center justify-between">
            <div>
              <SkeletonLine size="base" className={width} />
              <SkeletonLine size="xs" className="w-48" />
            </div>
            <Skeleton className="h-8 w-40 rounded-lg" />
          </div>
        ))}
      </PageCard>
    </SkeletonRegion>
  );
}
