/*
 * Chooses between the settings navigation as a full page on phones and the lazily imported team
 * settings elsewhere.
 */
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useIsFixedMobile } from "@/shared/lib/platform/useIsFixedMobile";
import { useIsOnline } from "@/shared/lib/platform/useIsOnline";
import { useLaterPart } from "@/shared/lib/react/afterStart";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { SettingsNav } from "./SettingsNav";

const teamSettings = { load: () => importWithRetry(() => import("@/pages/team-settings/TeamSettings")) };

/** The settings of the workspace. Phones that share one with everybody choose among the viewer's own here. */
export default function SettingsHome() {
  const teamId = useActiveWorkspaceId();
  const isPhone = useIsFixedMobile();
  const isOnline = useIsOnline();
  const TeamSettings = useLaterPart(teamSettings, !isPhone)?.default;
  if (isPhone) return <SettingsNav variant="page" />;
  // While the import is pending online the result is false, which renders nothing; offline, the
  // notice explains the wait.
  if (!TeamSettings) return !isOnline && <OfflineNotice className="h-full" />;
  // The key remounts the page when the workspace changes, so local state of one team does not
  // carry over to another.
  return teamId && <TeamSettings key={teamId} teamId={teamId} />;
}
