import { GripVertical } from "lucide-react";
import type { MouseEvent } from "react";
import { isAllFolder, type SidebarFolder } from "@/entities/folders/records";
import type { SidebarDrag } from "@/features/sidebar-items/dragging";
import { useDragPlace } from "@/features/sidebar-items/dragPlaces";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";

const FolderMenu = lazyAfterStart(() => import("./FolderMenu"));

interface FolderColumnHeaderProps {
  teamId: string;
  /** Null where the service has none for the list of everything. */
  folder: SidebarFolder | null;
  /** Null while it is not known. */
  count: number | null;
  /** Others are dropped on the header itself, not on the column. */
  isTarget?: boolean;
  onScrollTop(): void;
}

/** The name of a folder above its list. By it the column is dragged to another place. */
export function FolderColumnHeader({
  teamId,
  folder,
  count,
  isTarget = false,
  onScrollTop,
}: FolderColumnHeaderProps) {
  const { t } = useI18n();
  const { menu, openAtPointer } = useMenuPlace();
  const { touchHandlers, interceptClick } = useLongPressContextMenu(true);
  const isAll = folder === null || isAllFolder(folder);
  const drag: SidebarDrag | undefined = folder
    ? { type: "folder-column", folderId: folder.id, isAll }
    : undefined;
  const place = useDragPlace(`column-header:${folder?.id}`, { drag, drop: isTarget ? drag : undefined });
  const openMenu = (event: MouseEvent) => {
    if (!isAll) openAtPointer(event);
  };
  return (
    <h2 className="flex h-8 min-w-0 items-center">
      <button
        ref={place}
        type="button"
        title={t("Наверх")}
        data-column-header=""
        onClick={onScrollTop}
        onContextMenu={openMenu}
        onClickCapture={interceptClick}
        {...touchHandlers}
        className="group/header relative flex h-full w-full select-none items-center gap-1.5 rounded-lg px-2 text-start text-sm outline-none focus-visible:focus-ring data-drop-side:bg-accent data-drop-target:bg-accent"
      >
        {folder && (
          <GripVertical
            aria-hidden
            className="absolute -left-2 size-4 text-muted-foreground opacity-0 transition-opacity duration-hover group-hover/header:opacity-100 group-data-dragging/header:opacity-100"
          />
        )}
        <span className="truncate font-semibold">{isAll ? t("Все") : folder.name}</span>
        {count === null ? (
          <SkeletonLine size="xs" className="w-4" />
        ) : (
          <span className="text-muted-foreground text-xs">{count}</span>
        )}
      </button>
      {menu && !isAll && <FolderMenu {...menu} teamId={teamId} folderId={folder.id} name={folder.name} />}
    </h2>
  );
}
