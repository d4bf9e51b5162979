import { Activity, Suspense, useEffect, useEffectEvent } from "react";
import { Outlet, useLocation } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { RecentStripSkeleton } from "@/features/recent-surfaces/RecentStripSkeleton";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useIsWorkspaceColumnHidden, usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { offers } from "@/shared/config/contours";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useAppHotkey } from "@/shared/lib/hotkeys/useHotkey";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { AfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { lazyBesidePages } from "@/shared/lib/react/lazyWithRetry";
import { homePath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SidebarListSkeleton } from "@/shared/ui/placeholders/SidebarListSkeleton";
import { SearchOverPage, SidebarSearch } from "@/widgets/search-panel/SidebarSearch";
import { useFocusAfterSearch } from "@/widgets/search-panel/useFocusAfterSearch";
import { SidebarTop } from "@/widgets/sidebar/SidebarTop";
import { WorkspaceSidebar } from "@/widgets/sidebar/WorkspaceSidebar";
import { WorkspaceColumn } from "./WorkspaceColumn";
import { workspaceGridClass } from "./workspaceGrid";

const RecentSurfaceRecorder = lazyAfterStart(
  () => import("@/features/recent-surfaces/RecentSurfaceRecorder"),
);
const RecentSurfacesStrip = lazyAfterStart(
  () => import("@/features/recent-surfaces/RecentSurfacesStrip"),
  () => <RecentStripSkeleton />,
);
const SubscriptionNotice = lazyAfterStart(() => import("@/widgets/subscription/SubscriptionNotice"));
// Only where workspaces have servers of their own.
const ClassicSidebar = lazyBesidePages(() => import("@/widgets/classic-sidebar/ClassicSidebar"));
const SidebarDragging = lazyAfterStart(() => import("@/widgets/sidebar/SidebarDragging"));

/** The frame of every page of a workspace: the conversations beside the page, or the page alone. */
export function TeamWorkspaceLayout() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  const teamId = useActiveWorkspaceId();
  const route = workspaceRouteParams(pathname);
  const isMobile = useIsMobileLayout();
  const isAlone = useIsDetachedWindow();
  const isSearchOpen = useSearchPanelStore((state) => state.isSearchOpen);
  const isColumnHidden = useIsWorkspaceColumnHidden(route) && !isSearchOpen;
  // Not in the column, which may hide together with the search.
  useFocusAfterSearch(isSearchOpen);
  useEffect(() => {
    // Upright a phone has no search beside its pages. When it is turned again one may be writing.
    if (isMobile) useSearchPanelStore.getState().closeSearch();
  }, [isMobile]);
  // The field itself closes it with the same keys: elsewhere they lead there, also while it is open.
  useAppHotkey("app.search", useSearchPanelStore.getState().openSearch, {
    enabled: !isMobile,
    inComposer: true,
  });

  const resetPanes = useEffectEvent(() => usePanelMaximizeStore.getState().resetOnNavigation(route));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useEffect(() => resetPanes(), [pathname]);

  const hasFolders = !isMobile && teamId !== null && offers("folders");
  const isBoard = hasFolders && pathname === homePath();
  return (
    <div className={mergeClassNames("h-full", !isMobile && !isColumnHidden && workspaceGridClass())}>
      {!isMobile && (
        <>
          <h1 className="sr-only">{t("Чаты")}</h1>
          <Activity mode={isColumnHidden ? "hidden" : "visible"}>
            <SidebarSearch teamId={teamId}>
              <WorkspaceColumn
                top={teamId && <SidebarTop teamId={teamId} hasFolders={hasFolders} isBoard={isBoard} />}
              >
                {offers("folders") ? (
                  <WorkspaceSidebar isDraggable={hasFolders} isBoard={isBoard} />
                ) : (
                  <Suspense fallback={<SidebarListSkeleton className="p-2" />}>
                    <ClassicSidebar />
                  </Suspense>
                )}
              </WorkspaceColumn>
            </SidebarSearch>
          </Activity>
        </>
      )}
      {/* In the same place at every width: a phone that is turned keeps its page as it is. */}
      <div className="flex h-full min-w-0 flex-col">
        {isBoard && (
          <AfterStart meanwhile={<RecentStripSkeleton />}>
            <RecentSurfacesStrip teamId={teamId} endSlot={<SubscriptionNotice />} />
          </AfterStart>
        )}
        <div className="relative min-h-0 min-w-0 flex-1">
          <SearchOverPage teamId={teamId}>
            <Outlet />
          </SearchOverPage>
        </div>
      </div>
      {hasFolders && (
        <AfterStart>
          <SidebarDragging teamId={teamId} />
          {!isAlone && <RecentSurfaceRecorder teamId={teamId} />}
        </AfterStart>
      )}
    </div>
  );
}
