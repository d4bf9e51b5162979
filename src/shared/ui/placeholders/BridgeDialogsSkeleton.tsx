/*
 * Fills a list of dialogs with rows of an avatar, a title, a preview and a short line at the end.
 * The caller sets the number of rows, six by default.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

/**
 * Both arrays have five widths, so the pairs repeat from the sixth row: row 5 is again `w-32` over
 * `w-56`.
 */
const TITLE_WIDTHS = ["w-32", "w-44", "w-28", "w-40", "w-36"];
const PREVIEW_WIDTHS = ["w-56", "w-40", "w-64", "w-48", "w-52"];

export function BridgeDialogsSkeleton({ rows = 6 }: { rows?: number }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка диалогов")}>
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <div key={row} className="flex items-center gap-2.5 px-3 py-2.5">
          <Skeleton className="size-10 rounded-full" />
          <div className="min-w-0 flex-1">
            <SkeletonLine className={TITLE_WIDTHS[row % TITLE_WIDTHS.length]} />
            <SkeletonLine size="xs" className={PREVIEW_WIDTHS[row % PREVIEW_WIDTHS.length]} />
          </div>
          <SkeletonLine size="2xs" className="w-8" />
        </div>
      ))}
    </SkeletonRegion>
  );
}
