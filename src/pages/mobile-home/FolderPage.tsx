/*
 * Shows the conversations of one folder in a scroller of its own, which can be pulled down to
 * refresh and finds its place again after a chat was opened. The same scroller element serves
 * useListPlace, which measures rows in it, and usePullToRefresh. Opening an item first records its
 * place and then leaves.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { teamFoldersCache } from "@/entities/folders/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useOpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { PullToRefreshIndicator } from "@/shared/ui/PullToRefreshIndicator";
import { usePullToRefresh } from "@/shared/ui/usePullToRefresh";
import { UnifiedSidebarList } from "@/widgets/sidebar/UnifiedSidebarList";
import { useListPlace } from "./useListPlace";

interface FolderPageProps {
  teamId: string | null;
  /** Null for the list of everything. */
  folderId: string | null;
}

/** The conversations of one folder; pulled down, the list is loaded again. */
export function FolderPage({ teamId, folderId }: FolderPageProps) {
  const client = useQueryClient();
  const { retry, ...list } = useSidebarItems(teamId, folderId);
  const open = useOpenSidebarItem(teamId);
  const scroller = useRef<HTMLDivElement>(null);
  // Each team and folder has its own remembered place; the list of everything uses a key like
  // t1:null. The place is restored only once there are items, since before that no row could be
  // measured.
  const { leftItemId, keepPlace } = useListPlace(scroller, `${teamId}:${folderId}`, list.items.length > 0);
  const pull = usePullToRefresh(scroller, async () => {
    if (!teamId) return;
    // The list is refreshed through both the team's overview and its folders. Waiting for both
    // keeps the pull's promise pending until the refetches have settled.
    const keys = [teamOverviewCache.keys.snapshot({ teamId }), teamFoldersCache.keys.list(teamId)];
    await Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })));
  });
  return (
    <div
      ref={scroller}
      className="h-full overflow-y-auto rounded-t-2xl bg-card px-2 pt-2 pb-[calc(84px+env(safe-area-inset-bottom))]"
    >
      <PullToRefreshIndicator {...pull} />
      <UnifiedSidebarList
        {...list}
        isFolderActive={folderId !== null}
        activeItemId={null}
        keptItemId={leftItemId}
        onOpen={(item, subId) => {
          // Has to come before open(): the row is measured in the page, and opening the chat may
          // take the list away.
          keepPlace(item.id);
          open(item, subId);
        }}
        onRetry={retry}
        teamId={teamId}
        listFolderId={folderId}
        density="comfortable"
      />
    </div>
  );
}
