import { useEffect, useEffectEvent } from "react";
import { useLocation, useNavigate } from "react-router";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { isDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { parseInstalledAppPath } from "@/shared/lib/routes/appScreens";
import { appsPath, homePath, installedAppPath } from "@/shared/lib/routes/paths";
import { asRecord, asText } from "@/shared/lib/wire/fields";

/** Whether the page there opens this app. */
export const isPageOfApp = (path: string, appId: string): boolean =>
  path.toLowerCase() === installedAppPath(appId) || parseInstalledAppPath(path)?.installationId === appId;

/** On wide screens the address names the app that is shown. */
export function useOpenAppRouteSync(): void {
  const navigate = useNavigate();
  const { pathname, state } = useLocation();
  const isMobile = useIsMobileLayout();
  const shown = useOpenAppStore(({ target }) => target?.appId);
  // A window of its own closes at the home page, and with it the chat that it is for.
  const ownPage = (appId: string) =>
    isDetachedWindow()
      ? (asText(asRecord(state)?.cameFrom) ?? (isPageOfApp(pathname, appId) ? null : pathname))
      : null;

  const follow = useEffectEvent((appId: string) => {
    const path = chosenPath();
    const own = installedAppPath(appId);
    if (isMobile || path === own) return;
    void navigate(own, { replace: isPageOfApp(path, appId), state: { cameFrom: ownPage(appId) } });
  });
  useEffect(() => {
    if (shown) follow(shown);
  }, [shown]);

  // Its page would open it again at once.
  const leave = useEffectEvent((appId: string) => {
    const home = ownPage(appId) ?? (isMobile ? appsPath() : homePath());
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
