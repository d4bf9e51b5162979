import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { BoardTableSkeleton } from "./BoardSkeleton";
import { ThreadDrawerSkeleton } from "./ChatPaneSkeleton";

/** A stream's table of chats with one of them open beside it. */
export function ChatScreenSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка чата")} className="flex h-full overflow-hidden">
      <div className="w-2/5 min-w-[calc(var(--workspace-column-width)+12px)] shrink-0 pr-3 pb-3">
        <BoardTableSkeleton />
      </div>
      <ThreadDrawerSkeleton />
    </SkeletonRegion>
  );
}
