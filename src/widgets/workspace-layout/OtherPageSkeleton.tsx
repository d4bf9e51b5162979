import { ThreadPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import {
  MobileAppsPageSkeleton,
  MobileChatsPageSkeleton,
  MobileSearchPageSkeleton,
} from "@/shared/ui/placeholders/MobilePageSkeletons";
import { SettingsShellSkeleton } from "@/shared/ui/placeholders/SettingsSkeleton";
import { StreamPageSkeleton } from "@/widgets/stream-header/StreamPageSkeleton";
import type { WorkspaceRouteKind } from "./WorkspaceRouteSkeleton";

/** The part of a page that is no conversation. */
export default function OtherPageSkeleton({
  kind,
  isMobile,
}: {
  kind: WorkspaceRouteKind;
  isMobile: boolean;
}) {
  if (kind === "settings") return <SettingsShellSkeleton />;
  if (kind === "stream" || kind === "streamChat")
    return <StreamPageSkeleton hasOpenChat={kind === "streamChat"} />;
  if (kind === "bridge" || kind === "bridgeDialog")
    return <ThreadPaneSkeleton isDialog={kind === "bridgeDialog"} />;
  if (!isMobile) return null;
  if (kind === "apps") return <MobileAppsPageSkeleton />;
  return kind === "search" ? <MobileSearchPageSkeleton /> : <MobileChatsPageSkeleton />;
}
