import { Suspense } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useIsFixedMobile } from "@/shared/lib/platform/useIsFixedMobile";
import { lazyWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { SettingsNav } from "./SettingsNav";

const TeamSettings = lazyWithRetry(() => import("@/pages/team-settings/TeamSettings"));

/** The settings of the workspace. Phones that share one with everybody choose among the viewer's own here. */
export default function SettingsHome() {
  const teamId = useActiveWorkspaceId();
  if (useIsFixedMobile()) return <SettingsNav variant="page" />;
  return (
    teamId && (
      <Suspense>
        <TeamSettings key={teamId} teamId={teamId} />
      </Suspense>
    )
  );
}
