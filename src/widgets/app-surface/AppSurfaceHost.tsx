import { useEffect, useRef } from "react";
import { useLocation } from "react-router";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { TransferOfferDialogHost } from "@/features/app-transfers/TransferOfferDialogHost";
import { isPageOfApp, useOpenAppRouteSync } from "@/features/apps-opening/useOpenAppRouteSync";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { offers } from "@/shared/config/contours";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import InstalledAppDialogs from "@/widgets/app-details/InstalledAppDialogs";
import { ThreadWindowHost } from "@/widgets/thread-window/ThreadWindowHost";
import { workspaceGridClass } from "@/widgets/workspace-layout/workspaceGrid";
import { AppSurface } from "./AppSurface";

interface AppSurfaceHostProps {
  /** Whether an app lies over a page that it doesn't belong to. */
  onCover(isCovered: boolean): void;
}

/**
 * The open apps, over the page and beside the column of conversations. Those that aren't shown stay as they are: a
 * frame that is moved or taken away loses what was typed in it.
 */
export default function AppSurfaceHost({ onCover }: AppSurfaceHostProps) {
  const { live, target, minimize } = useOpenAppStore();
  const isMobile = useIsMobileLayout();
  const { pathname } = useLocation();
  const isWide = useIsExpanded();
  useOpenAppRouteSync();
  useMinimizeOnNavigation();

  const isCovering = isMobile && target !== null && !isPageOfApp(pathname, target.appId);
  useEffect(() => {
    onCover(isCovering);
    return () => onCover(false);
  }, [isCovering, onCover]);
  useCloseOnBack(isCovering, minimize);

  return (
    <>
      <div
        className={mergeClassNames(
          "pointer-events-none absolute inset-0 z-sticky",
          !isMobile && !isWide && workspaceGridClass(),
        )}
      >
        {live.map((view) => {
          const isShown = view.appId === target?.appId && view.view === target.view;
          return (
            <div
              key={`${view.view} ${view.appId}`}
              hidden={!isShown}
              data-app-surface-live={isShown ? undefined : "minimized"}
              className="pointer-events-auto col-start-2 row-start-1 h-full min-w-0"
            >
              <AppSurface view={view} isShown={isShown} />
            </div>
          );
        })}
      </div>
      {target && !isMobile && <ThreadWindowHost />}
      <InstalledAppDialogs />
      {offers("apps") && <TransferOfferDialogHost />}
    </>
  );
}

/** The column hides with it, unless somebody searches there. */
function useIsExpanded(): boolean {
  const isExpanded = useOpenAppStore((state) => state.isExpanded);
  const isSearchOpen = useSearchPanelStore((state) => state.isSearchOpen);
  useEffect(() => {
    if (!isExpanded) return;
    const { setThreadMaximized } = usePanelMaximizeStore.getState();
    setThreadMaximized(true);
    return () => setThreadMaximized(false);
  }, [isExpanded]);
  const isAlone = useIsDetachedWindow();
  return (isExpanded || isAlone) && !isSearchOpen;
}

/** Whoever goes elsewhere finds the app as it was when he comes back. */
function useMinimizeOnNavigation(): void {
  const { key, pathname } = useLocation();
  const shown = useOpenAppStore(({ target }) => target?.appId);
  const place = useRef<{ appId: string; key: string } | null>(null);
  useEffect(() => {
    const { target, minimize } = useOpenAppStore.getState();
    // The new page may have opened another one already.
    if (target?.appId !== shown) return;
    if (!shown) place.current = null;
    else if (place.current?.appId !== shown || isPageOfApp(pathname, shown))
      place.current = { appId: shown, key };
    else if (place.current.key !== key) minimize();
  }, [shown, key, pathname]);
}
