/*
 * Draws the placeholder of one conversation row, and a ready list of ten such rows without
 * avatars. The row hides itself from screen readers, so it is the region around the list that says
 * that something loads.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

/**
 * The three tables are read with one index that wraps at the length of this one. Keep them equally
 * long, or some rows get an undefined width.
 */
const TITLE_WIDTHS = ["w-28", "w-36", "w-24", "w-32", "w-20", "w-40"];
const PREVIEW_WIDTHS = ["w-44", "w-52", "w-36", "w-48", "w-40", "w-56"];
const TIME_WIDTHS = ["w-8", "w-6", "w-10", "w-7", "w-9", "w-6"];

interface ThreadRowSkeletonProps {
  index?: number;
  hideAvatar?: boolean;
}

/** A row of any list of conversations. */
export function ThreadRowSkeleton({ index = 0, hideAvatar = false }: ThreadRowSkeletonProps) {
  // Row 8 gives 8 % 6 = 2, so it takes w-24, w-36 and w-10 from the tables.
  const look = index % TITLE_WIDTHS.length;
  return (
    <div aria-hidden="true" className="flex h-14 shrink-0 items-center gap-2.5 rounded-xl px-2">
      {!hideAvatar && <Skeleton className="size-10 rounded-full" />}
      <div className="min-w-0 flex-1">
        <div className="flex items-center justify-between gap-2">
          <SkeletonLine lineClassName="min-w-0 flex-1" className={TITLE_WIDTHS[look]} />
          <SkeletonLine size="xs" className={TIME_WIDTHS[look]} />
        </div>
        <SkeletonLine size="xs-relaxed" className={PREVIEW_WIDTHS[look]} />
      </div>
    </div>
  );
}

/** The chats of a stream, which have no avatars. */
export function ChatRowsSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка чатов")} className="flex h-full flex-col gap-0.5 overflow-hidden p-2">
      {Array.from({ length: 10 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <ThreadRowSkeleton key={index} index={index} hideAvatar />
      ))}
    </SkeletonRegion>
  );
}
