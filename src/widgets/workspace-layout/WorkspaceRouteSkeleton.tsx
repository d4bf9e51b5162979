import { RecentStripSkeleton } from "@/features/recent-surfaces/RecentStripSkeleton";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isProfileOrBillingPath } from "@/shared/lib/routes/parsers";
import { homePath, searchPath, settingsPath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import {
  MobileChatsPageSkeleton,
  MobileSearchPageSkeleton,
} from "@/shared/ui/placeholders/MobilePageSkeletons";
import { SettingsShellSkeleton } from "@/shared/ui/placeholders/SettingsSkeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { StreamPageSkeleton } from "@/widgets/stream-header/StreamPageSkeleton";
import { WorkspaceColumnSkeleton } from "./WorkspaceColumnSkeleton";
import { workspaceGridClass } from "./workspaceGrid";

type WorkspaceRouteKind = "board" | "chat" | "search" | "settings" | "stream" | "streamChat";

/** Pages of a workspace stand for themselves while they load; the others have nothing to show yet. */
export function routeSkeletonKind(pathname: string): WorkspaceRouteKind | null {
  if (pathname === homePath()) return "board";
  if (pathname === searchPath()) return "search";
  if (pathname === settingsPath() || isProfileOrBillingPath(pathname)) return "settings";
  const { chatId, streamId, threadId } = workspaceRouteParams(pathname);
  if (chatId) return "chat";
  return streamId ? (threadId ? "streamChat" : "stream") : null;
}

/** A whole page of a workspace, before anything of it is known. */
export function WorkspaceRouteSkeleton({ kind }: { kind: WorkspaceRouteKind }) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  if (kind === "settings") return <SettingsShellSkeleton />;
  if (isMobile) {
    if (kind === "chat") return <ChatPaneSkeleton showBackButton />;
    if (kind === "search") return <MobileSearchPageSkeleton />;
    if (kind !== "board") return <StreamPageSkeleton hasOpenChat={kind === "streamChat"} />;
    return <MobileChatsPageSkeleton />;
  }
  return (
    <SkeletonRegion label={t("Загрузка чатов")} className={`h-full ${workspaceGridClass()}`}>
      <WorkspaceColumnSkeleton />
      {kind === "board" && <RecentStripSkeleton />}
      {kind === "chat" && <ChatPaneSkeleton />}
      {(kind === "stream" || kind === "streamChat") && (
        <StreamPageSkeleton hasOpenChat={kind === "streamChat"} />
      )}
    </SkeletonRegion>
  );
}
