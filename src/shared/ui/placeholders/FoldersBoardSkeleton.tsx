/*
 * Shows two columns of folders, each with a heading line above a panel that holds a list of chats.
 * The panel takes the height left under the heading, and columns that don't fit are cut off.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { SidebarListSkeleton } from "./SidebarListSkeleton";

/**
 * `name` is the width of the heading and also the column's key, so it must differ between columns;
 * `rows` goes to the list in the panel.
 */
const COLUMNS = [
  { name: "w-24", rows: 5 },
  { name: "w-16", rows: 3 },
];

/** Folders of chats side by side. */
export function FoldersBoardSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка папок")} className="flex h-full gap-3 overflow-hidden pr-3 pb-3">
      {COLUMNS.map(({ name, rows }) => (
        <div key={name} className="flex h-full w-column shrink-0 flex-col">
          <div className="my-1 flex h-8 shrink-0 items-center gap-2 px-2">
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
