import { useEffect, useEffectEvent, useRef } from "react";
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

/** On wide screens the address names the app that is shown. Whoever closes it is where he was before. */
export function useOpenAppRouteSync(): void {
  const navigate = useNavigate();
  const { state } = useLocation();
  const isMobile = useIsMobileLayout();
  const shown = useOpenAppStore(({ target }) => target?.appId);
  const lastPlace = useLastPlace();
  // What the entry of the history says outlives a reload.
  const cameFrom = () => asText(asRecord(state)?.cameFrom) ?? lastPlace.current;

  const follow = useEffectEvent((appId: string) => {
    const path = chosenPath();
    const own = installedAppPath(appId);
    if (isMobile || path === own) return;
    void navigate(own, { replace: isPageOfApp(path, appId), state: { cameFrom: cameFrom() } });
  });
  useEffect(() => {
    if (shown) follow(shown);
  }, [shown]);

  const leave = useEffectEvent((appId: string) => {
    if (!isPageOfApp(chosenPath(), appId)) return;
    const place = cameFrom();
    // The app's own page would open it again at once.
    const isThere = place !== null && !isPageOfApp(place, appId);
    void navigate(isThere ? place : isMobile ? appsPath() : homePath(), { replace: true });
  });
  useEffect(
    () =>
      useOpenAppStore.subscribe(({ target }, { target: before }) => {
        if (before && !target) leave(before.appId);
      }),
    [],
  );
}

/** The last page that opens no app; in a window of its own an app is such a place for those that open over it. */
function useLastPlace() {
  const { pathname } = useLocation();
  const place = useRef<string | null>(null);
  useEffect(() => {
    const opensApp = /^\/(?:installed-apps|apps)\/./.test(pathname);
    if (!opensApp || (place.current === null && isDetachedWindow("app"))) place.current = pathname;
  }, [pathname]);
  return place;
}
