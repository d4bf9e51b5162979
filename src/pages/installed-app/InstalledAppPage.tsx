import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { openInstallation } from "@/features/apps-opening/openInstallation";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { parseInstalledAppPath } from "@/shared/lib/routes/appScreens";
import { appsPath, homePath } from "@/shared/lib/routes/paths";
import { PageSkeleton } from "@/shared/ui/placeholders/PageSkeleton";

/** Opens the app that its address names. The app itself lies over the page, and outlives it. */
export default function InstalledAppPage() {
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
      const isOpen = app !== null && (await openInstallation(client, { ...app, signal: leaving.signal }));
      if (!isOpen && !leaving.signal.aborted) void navigate(home, { replace: true });
    };
    void open();
    return () => leaving.abort();
  }, [key]);
  return <PageSkeleton variant="content" />;
}
