import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { openInstallation } from "@/features/apps-opening/openInstallation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { parseInstalledAppPath } from "@/shared/lib/routes/appScreens";
import { appsPath, homePath } from "@/shared/lib/routes/paths";

/** Opens the app that its address names. The app itself lies over the page, and outlives it. */
export default function InstalledAppPage() {
  const { t } = useI18n();
  const { appId } = useParams();
  const { key, pathname, search, hash } = useLocation();
  const navigate = useNavigate();
  const client = useQueryClient();
  const home = useIsMobileLayout() ? appsPath() : homePath();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each visit
  useEffect(() => {
    const leaving = new AbortController();
    const app = appId ? { installationId: appId } : parseInstalledAppPath(pathname + search + hash);
    const open = async () => {
      const { signal } = leaving;
      const isOpen = app !== null && (await openInstallation(client, { ...app, isAsLeft: true, signal }));
      // The app may be open in a window of its own.
      const isHere = isOpen && useOpenAppStore.getState().target !== null;
      if (!isHere && !leaving.signal.aborted) void navigate(home, { replace: true });
    };
    void open();
    return () => leaving.abort();
  }, [key]);
  // No placeholder of the kit, for which the end of the start, and with it the app, would wait.
  return (
    <div role="status" className="h-full pt-header md:pr-3 md:pb-3">
      <span className="sr-only">{t("Загрузка приложения")}</span>
      <div className="h-full bg-card md:rounded-2xl md:shadow-card" />
    </div>
  );
}
