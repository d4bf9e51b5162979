import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsFixedMobile } from "@/shared/lib/platform/useIsFixedMobile";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath, searchPath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import {
  MobileChatsPageSkeleton,
  MobileSearchPageSkeleton,
} from "@/shared/ui/placeholders/MobilePageSkeletons";
import { SidebarListSkeleton } from "@/shared/ui/placeholders/SidebarListSkeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { StreamPageSkeleton } from "@/widgets/stream-header/StreamPageSkeleton";
import { WorkspaceColumn } from "./WorkspaceColumn";
import { workspaceGridClass } from "./workspaceGrid";

export type WorkspaceRouteKind = "board" | "chat" | "search" | "stream" | "streamChat";

/** Pages of a workspace stand for themselves while they load; the others have nothing to show yet. */
export function workspaceRouteKind(pathname: string): WorkspaceRouteKind | null {
  if (pathname === homePath()) return "board";
  if (pathname === searchPath()) return "search";
  const { chatId, streamId, threadId } = workspaceRouteParams(pathname);
  if (chatId) return "chat";
  return streamId ? (threadId ? "streamChat" : "stream") : null;
}

/** A whole page of a workspace, before anything of it is known. */
export function WorkspaceRouteSkeleton({ kind }: { kind: WorkspaceRouteKind }) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const isFixedMobile = useIsFixedMobile();
  if (isMobile) {
    if (kind === "chat") return <ChatPaneSkeleton showBackButton />;
    if (kind === "search") return <MobileSearchPageSkeleton />;
    if (kind !== "board") return <StreamPageSkeleton hasOpenChat={kind === "streamChat"} />;
    return isFixedMobile ? <MobileChatsPageSkeleton /> : <SidebarListSkeleton density="comfortable" />;
  }
  return (
    <SkeletonRegion label={t("Загрузка чатов")} className={`h-full ${workspaceGridClass()}`}>
      <WorkspaceColumn>
        <SidebarListSkeleton className="overflow-hidden p-2" />
      </WorkspaceColumn>
      {kind === "chat" && <ChatPaneSkeleton />}
      {(kind === "stream" || kind === "streamChat") && (
        <StreamPageSkeleton hasOpenChat={kind === "streamChat"} />
      )}
    </SkeletonRegion>
  );
}
