import { useEffect, useRef } from "react";
import { useLocation } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { boardFolderIdOf, useFolderColumns } from "@/features/folders/folderColumns";
import { useScrollTopOnRequest } from "@/features/folders/sidebarScrollTop";
import type { SidebarDrop } from "@/features/sidebar-items/dragging";
import { useDragPlace } from "@/features/sidebar-items/dragPlaces";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { useOpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { type WorkspaceRouteParams, workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { writeLocal } from "@/shared/lib/storage/localStore";
import { useSidebarKeyboardNavigation } from "./sidebarStepping";
import { UnifiedSidebarList } from "./UnifiedSidebarList";
import { useOpenRowInView } from "./useOpenRowInView";

interface WorkspaceSidebarProps {
  /** The active workspace without it. */
  teamId?: string | null;
  isDraggable?: boolean;
  /** The first of the columns of folders, whichever of them is chosen elsewhere. */
  isBoard?: boolean;
}

/** Where a conversation of the workspace is found and opened. */
export function WorkspaceSidebar({ teamId, isDraggable = false, isBoard = false }: WorkspaceSidebarProps) {
  const { t } = useI18n();
  const activeWorkspaceId = useActiveWorkspaceId();
  const shownTeamId = teamId ?? activeWorkspaceId;
  const columns = useFolderColumns(shownTeamId);
  const boardFolderId = isBoard ? boardFolderIdOf(columns) : undefined;
  const { items, retry, ...list } = useSidebarItems(shownTeamId, boardFolderId);
  const open = useOpenSidebarItem(shownTeamId);

  const route = workspaceRouteParams(useLocation().pathname);
  const activeItemId = activeItemIdOf(route, items);
  const scroller = useRef<HTMLDivElement>(null);
  const keepRowInPlace = useOpenRowInView(scroller, activeItemId, items);
  // After the open row: who chooses a folder looks at its top, also if it holds what is open.
  useScrollTopOnRequest(scroller);
  useSidebarKeyboardNavigation({
    items,
    // Quick steps don't wait for the pages that they pass.
    findActiveId: () => activeItemIdOf(workspaceRouteParams(chosenPath()), items),
    onOpen: open,
  });
  useEffect(() => {
    if (shownTeamId && route.streamId) writeLocal(`ui.lastStreamId:${shownTeamId}`, route.streamId);
  }, [shownTeamId, route.streamId]);

  const drop: SidebarDrop | undefined =
    boardFolderId === undefined ? undefined : { type: "all-column", folderId: boardFolderId };
  const place = useDragPlace("list", { drop });

  return (
    <nav
      ref={place}
      aria-label={t("Команды и каналы")}
      className="flex h-full min-h-0 w-full flex-col rounded-[inherit] data-drop-target:inset-ring-2 data-drop-target:inset-ring-primary"
    >
      <div ref={scroller} className="min-h-0 flex-1 scroll-py-2 overflow-y-auto overscroll-contain p-2">
        <UnifiedSidebarList
          {...list}
          items={items}
          activeItemId={activeItemId}
          activeChatId={(route.streamId ? route.threadId : route.dialogId) ?? null}
          onOpen={(item, subId) => {
            keepRowInPlace(item.id);
            open(item, subId);
          }}
          onRetry={retry}
          teamId={shownTeamId}
          listFolderId={boardFolderId}
          isDraggable={isDraggable}
        />
      </div>
    </nav>
  );
}

/** A chat of a stream or a dialog of a bridge belongs to the row of the whole, unless it has one of its own. */
export function activeItemIdOf(
  { chatId, streamId, threadId, bridgeId, dialogId }: WorkspaceRouteParams,
  items: readonly SidebarItem[],
): string | null {
  const ownRow = items.find((item) =>
    item.kind === "bridgeThread"
      ? item.externalThreadId === dialogId && item.bridgeId === bridgeId
      : item.kind === "thread" && item.id === threadId,
  );
  return ownRow?.id ?? streamId ?? chatId ?? bridgeId ?? null;
}
