import { useEffect } from "react";
import { useNavigate } from "react-router";
import { useTeamConnection } from "@/app/session/useTeamConnection";
import { useUserTopics } from "@/app/user-topics/useUserTopics";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useRegisterViewerAccount } from "@/features/accounts/useRegisterViewerAccount";
import { useConnectionStatus } from "@/shared/lib/realtime/useConnectionStatus";
import { consumePathRequest, usePathRequest } from "@/shared/lib/routes/appNavigationStore";
import { useUnlockNotificationSounds } from "@/shared/lib/sounds/audioContext";

/** What runs in every window, whatever page it shows. `token`: null until the workspace may be asked. */
export function AppBackgroundServices({
  teamId,
  token,
}: {
  teamId: string | null;
  token: string | null;
}): null {
  useTeamOverview(teamId);
  useConnectionStatus(useTeamConnection(teamId, token));
  useUserTopics(teamId);
  useRegisterViewerAccount(true);
  useUnlockNotificationSounds();
  useAppPathRequests();
  return null;
}

function useAppPathRequests(): void {
  const navigate = useNavigate();
  const request = usePathRequest();
  useEffect(() => {
    const path = request && consumePathRequest();
    if (path) void navigate(path);
  }, [request, navigate]);
}
