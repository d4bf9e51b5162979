import { useNavigate } from "react-router";
import { onboardingStore } from "@/entities/onboarding/store";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { translate } from "@/shared/lib/i18n/translate";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";

/** Null where there are no hints. */
export function useRestartHints(): (() => void) | null {
  const navigate = useNavigate();
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  if (!offers("onboarding") || isMobile || !teamId) return null;
  return () => {
    onboardingStore.getState().restart(teamId);
    void navigate(homePath());
    appToast.success(translate("Подсказки включены"));
  };
}
