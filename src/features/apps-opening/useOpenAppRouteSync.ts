import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { parseInstalledAppPath } from "@/shared/lib/routes/appScreens";
import { appsPath, homePath, installedAppPath } from "@/shared/lib/routes/paths";

/** Whether the page there opens this app. */
export const isPageOfApp = (path: string, appId: string): boolean =>
  path.toLowerCase() === installedAppPath(appId) || parseInstalledAppPath(path)?.installationId === appId;

/** On wide screens the address names the app that is shown. */
export function useOpenAppRouteSync(): void {
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const shown = useOpenAppStore(({ target }) => target?.appId);

  const follow = useEffectEvent((appId: string) => {
    const path = chosenPath();
    const own = installedAppPath(appId);
    if (!isMobile && path !== own) void navigate(own, { replace: isPageOfApp(path, appId) });
  });
  useEffect(() => {
    if (shown) follow(shown);
  }, [shown]);

  // Its page would open it again at once.
  const leave = useEffectEvent((appId: string) => {
    const home = isMobile ? appsPath() : homePath();
    if (isPageOfApp(chosenPath(), appId)) void navigate(home, { replace: true });
  });
  useEffect(
    () =>
      useOpenAppStore.subscribe(({ target }, { target: before }) => {
        if (before && !target) leave(before.appId);
      }),
    [],
  );
}
