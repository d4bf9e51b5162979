import { useActiveWorkspaceId } from "@/entities/teams/store";
import { getApiTarget } from "@/shared/config/apiBase";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { OnboardingTour } from "./OnboardingTour";

/** Once in each window. */
export default function OnboardingTourHost() {
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  if (getApiTarget().kind !== "fixed" || isMobile || !teamId) return null;
  return <OnboardingTour key={teamId} teamId={teamId} />;
}
