import { useRef } from "react";
import { isAllFolder, type SidebarFolder } from "@/entities/folders/records";
import { FolderColumnHeader } from "@/features/folders/FolderColumnHeader";
import type { SidebarDrop } from "@/features/sidebar-items/dragging";
import { useDragPlace } from "@/features/sidebar-items/dragPlaces";
import { useOpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BOARD_PANEL_CLASS } from "@/shared/ui/panes/paneStyles";
import { UnifiedSidebarList } from "@/widgets/sidebar/UnifiedSidebarList";

/** The bar between two columns, where a dragged one would land. */
const DROP_SIDE_CLASS =
  "before:pointer-events-none before:absolute before:inset-y-0 before:-left-[7.5px] before:w-[3px] before:rounded-full before:bg-primary before:opacity-0 before:transition-opacity before:duration-hover data-drop-side:before:opacity-100 data-[drop-side=after]:before:right-[-7.5px] data-[drop-side=after]:before:left-auto";

/** The conversations of one folder, as the sidebar lists them. */
export function FolderColumn({ teamId, folder }: { teamId: string; folder: SidebarFolder }) {
  const { t } = useI18n();
  const isAll = isAllFolder(folder);
  const listFolderId = isAll ? null : folder.id;
  const { retry, ...list } = useSidebarItems(teamId, listFolderId);
  const open = useOpenSidebarItem(teamId);
  const scroller = useRef<HTMLDivElement>(null);
  const behavior = usePrefersReducedMotion() ? "instant" : "smooth";
  const drop: SidebarDrop = { type: "folder-column", folderId: folder.id, isAll };
  const place = useDragPlace(`column:${folder.id}`, { drop });
  const isEmpty = list.items.length === 0 && !list.isLoading && !list.isError;
  return (
    <section
      ref={place}
      aria-label={isAll ? t("Все") : folder.name}
      data-flip-key={folder.id}
      data-testid={`chats-folder-column-${folder.id}`}
      className={mergeClassNames(
        "group/column relative flex h-full w-column shrink-0 flex-col has-[[data-column-header][data-dragging]]:opacity-35 has-[[data-column-header][data-dragging]]:saturate-50",
        DROP_SIDE_CLASS,
      )}
    >
      <div className="my-1 shrink-0">
        <FolderColumnHeader
          teamId={teamId}
          folder={folder}
          count={list.isLoading ? null : list.items.length}
          onScrollTop={() => scroller.current?.scrollTo({ top: 0, behavior })}
        />
      </div>
      <div
        className={`${BOARD_PANEL_CLASS} min-h-0 flex-1 group-data-drop-target/column:inset-ring-2 group-data-drop-target/column:inset-ring-primary`}
      >
        <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto overscroll-y-contain p-2">
          {isEmpty ? (
            <p className="px-2 py-4 text-center text-muted-foreground text-ui">{t("Пусто")}</p>
          ) : (
            <UnifiedSidebarList
              {...list}
              activeItemId={null}
              onOpen={open}
              onRetry={retry}
              teamId={teamId}
              isDraggable
              listFolderId={listFolderId}
            />
          )}
        </div>
      </div>
    </section>
  );
}
