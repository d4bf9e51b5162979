import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { DisplayNameConfirmationScreen } from "./DisplayNameConfirmationScreen";
import { useDisplayNameConfirmation } from "./displayName";
import { OnboardingTour } from "./OnboardingTour";

/** Once in each window. */
export default function OnboardingTourHost() {
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  const { isOpen, ...confirmation } = useDisplayNameConfirmation(teamId);
  if (isOpen) return <DisplayNameConfirmationScreen {...confirmation} />;
  if (!offers("onboarding") || isMobile || !teamId) return null;
  return <OnboardingTour key={teamId} teamId={teamId} />;
}
