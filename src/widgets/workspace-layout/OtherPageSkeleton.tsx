import {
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
  if (!isMobile) return null;
  return kind === "search" ? <MobileSearchPageSkeleton /> : <MobileChatsPageSkeleton />;
}
