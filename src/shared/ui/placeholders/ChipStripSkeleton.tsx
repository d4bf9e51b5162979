/*
 * Draws rows of chips while their contents load. `ChipStripSkeleton` is grey throughout, whereas
 * `FolderChipsSkeleton` starts with a real `Chip` whose label is known at once.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { Chip } from "../pickers/Chip";
import { Skeleton } from "../skeleton/Skeleton";

export function ChipStripSkeleton() {
  return (
    <div aria-hidden="true" className="flex shrink-0 gap-1.5 overflow-hidden px-2.5 py-1.5">
      <Skeleton className="h-6 w-12 rounded-full" />
      <Skeleton className="h-6 w-20 rounded-full" />
      <Skeleton className="h-6 w-24 rounded-full" />
      <Skeleton className="h-6 w-20 rounded-full" />
    </div>
  );
}

/** The folders of a workspace: one is there always, what it counts and the others still load. */
export function FolderChipsSkeleton({ className }: { className?: string }) {
  // The first chip is a real component, so `inert` on the row keeps it from taking focus or clicks
  // until the folders are there.
  const { t } = useI18n();
  return (
    <div
      inert
      className={mergeClassNames("flex h-10 shrink-0 items-center gap-1.5 overflow-hidden px-3", className)}
    >
      <Chip label={t("Все")} isActive isCountLoading />
      <Skeleton className="h-6 w-20 rounded-full" />
      <Skeleton className="h-6 w-16 rounded-full" />
    </div>
  );
}
