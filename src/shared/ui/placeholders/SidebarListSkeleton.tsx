/*
 * Draws the placeholder of a chat list: one labelled region that holds as many rows as asked for.
 * The density passes from the list to each row and picks its shape there, either the shared thread
 * row or a taller one with a larger avatar and two lines of preview. The row's index picks the
 * widths of its bones, so the list looks uneven yet is the same on each render.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { ThreadRowSkeleton } from "./ThreadRowSkeleton";

type Density = "compact" | "comfortable";

/**
 * The comfortable rows step through these by remainder: row 7 takes 7 % 6 = 1, so its title is
 * w-44 and its preview ends at w-1/2.
 */
const TITLE_WIDTHS = ["w-36", "w-44", "w-28", "w-40", "w-32", "w-48"];
const PREVIEW_END_WIDTHS = ["w-2/3", "w-1/2", "w-3/4", "w-2/5", "w-3/5", "w-1/2"];

interface SidebarListSkeletonProps {
  density?: Density;
  rows?: number;
  className?: string;
}

/**
 * The default of `rows` is worked out after that of `density`: with neither given there are 12
 * rows, with "comfortable" alone 9. A given `rows` wins over both.
 */
export function SidebarListSkeleton({
  density = "compact",
  rows = density === "comfortable" ? 9 : 12,
  className,
}: SidebarListSkeletonProps) {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка чатов")}
      data-testid="sidebar-list-skeleton"
      className={mergeClassNames("flex flex-col", density === "compact" && "gap-0.5", className)}
    >
      {Array.from({ length: rows }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <SidebarRowSkeleton key={index} index={index} density={density} />
      ))}
    </SkeletonRegion>
  );
}

function SidebarRowSkeleton({ index = 0, density = "compact" }: { index?: number; density?: Density }) {
  // Compact rows take their widths from the other component, so the two tables above do not touch
  // them.
  if (density === "compact") return <ThreadRowSkeleton index={index} />;
  return (
    <div aria-hidden="true" className="flex min-h-[72px] items-start gap-3 px-2 py-2.5">
      <Skeleton className="size-12 rounded-full" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center justify-between gap-2">
          <SkeletonLine
            lineClassName="min-w-0 flex-1"
            className={TITLE_WIDTHS[index % TITLE_WIDTHS.length]}
          />
          <SkeletonLine size="xs" className="w-9" />
        </div>
        <SkeletonLine size="xs-relaxed" className="w-full" />
        <SkeletonLine size="xs-relaxed" className={PREVIEW_END_WIDTHS[index % PREVIEW_END_WIDTHS.length]} />
      </div>
    </div>
  );
}
