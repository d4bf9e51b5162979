/*
 * Picks a loading page by variant: groups of settings, or a general page with a title, a button
 * and eight rows. Both variants bring their own labelled region, so the caller needn't wrap them
 * in another.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { SettingsPageSkeleton } from "./SettingsSkeleton";
import { ThreadRowSkeleton } from "./ThreadRowSkeleton";

/** For pages whose code is still loading. */
export function PageSkeleton({ variant = "content" }: { variant?: "content" | "settings" }) {
  return variant === "settings" ? <SettingsPageSkeleton /> : <ContentPageSkeleton />;
}

/**
 * The row's index is passed on to `ThreadRowSkeleton` besides serving as the key, and the rows are
 * held to `max-w-xl` while the title line spans the page.
 */
export function ContentPageSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка")} className="flex flex-col gap-4 p-6">
      <div className="flex items-center justify-between">
        <SkeletonLine size="2xl" className="w-48" />
        <Skeleton className="h-8 w-24 rounded-lg" />
      </div>
      <div className="flex max-w-xl flex-col gap-0.5">
        {[0, 1, 2, 3, 4, 5, 6, 7].map((index) => (
          <ThreadRowSkeleton key={index} index={index} />
        ))}
      </div>
    </SkeletonRegion>
  );
}
