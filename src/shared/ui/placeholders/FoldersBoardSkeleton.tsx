import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { SidebarListSkeleton } from "./SidebarListSkeleton";

const COLUMNS = [
  { name: "w-24", rows: 5 },
  { name: "w-16", rows: 3 },
];

/** Folders of chats side by side. */
export function FoldersBoardSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка папок")}
      className="vt-chats-board flex h-full gap-3 overflow-hidden pt-12 pr-3 pb-3 in-[[data-recent-strip]]:pt-0"
    >
      {COLUMNS.map(({ name, rows }) => (
        <div key={name} className="flex h-full w-column shrink-0 flex-col">
          <div className="my-2 flex h-6 shrink-0 items-center gap-2 px-4">
            <Skeleton className="-ml-1.5 size-3.5 rounded-sm" />
            <SkeletonLine className={name} />
            <SkeletonLine size="xs" className="w-4" />
          </div>
          <div className={mergeClassNames(BOARD_PANEL_CLASS, "min-h-0 flex-1 p-2")}>
            <SidebarListSkeleton rows={rows} />
          </div>
        </div>
      ))}
    </SkeletonRegion>
  );
}
