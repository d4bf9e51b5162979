import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

const NAME_WIDTHS = ["w-36", "w-28", "w-44", "w-32", "w-40"];
const HINT_WIDTHS = ["w-20", "w-16", "w-24", "w-14", "w-28"];

export function ChatPickerSkeleton({ rows = 3 }: { rows?: number }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка списка")}>
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <div key={row} className="flex min-h-12 items-center gap-3 px-3 py-1.5">
          <Skeleton className="size-9 rounded-full" />
          <div className="min-w-0 flex-1">
            <SkeletonLine className={NAME_WIDTHS[row % NAME_WIDTHS.length]} />
            <SkeletonLine size="xs" className={HINT_WIDTHS[row % HINT_WIDTHS.length]} />
          </div>
        </div>
      ))}
    </SkeletonRegion>
  );
}
