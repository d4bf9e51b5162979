import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { appsPath, homePath, installedAppPath } from "@/shared/lib/routes/paths";

const APP_PAGE = /^\/(?:installed-apps|apps\/installed)\//;

/** The address names the app that is shown; on phones only where it did so from the start. */
export function useOpenAppRouteSync(): void {
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const shown = useOpenAppStore(({ target }) => target?.appId);

  const show = useEffectEvent((appId: string) => {
    const path = chosenPath();
    const own = installedAppPath(appId);
    if (!isMobile && path !== own) void navigate(own, { replace: APP_PAGE.test(path) });
  });
  // The page opens its app again for whoever comes to it, so nobody may be left there.
  const leave = useEffectEvent(() => {
    if (APP_PAGE.test(chosenPath())) void navigate(isMobile ? appsPath() : homePath(), { replace: true });
  });
  useEffect(() => {
    if (!shown) return;
    show(shown);
    return useOpenAppStore.subscribe(({ target }) => {
      if (!target) leave();
    });
  }, [shown]);
}
