import { offers } from "@/shared/config/contours";
import { usePageLifecycleRecovery } from "@/shared/lib/page-lifecycle/usePageLifecycleRecovery";
import {
  forceReconnectGlobalUsersSocket,
  globalUsersLastMessageAge,
} from "@/shared/lib/realtime/personalSocket";
import {
  forceReconnectAllTeamSockets,
  isTeamSocketHealthy,
  teamIdsWithSockets,
  teamLastMessageAge,
} from "@/shared/lib/realtime/teamSockets";

/** After sleep or a long time in the background: living connections, and fresh data where one looks. */
export function useWakeUpRecovery(): void {
  usePageLifecycleRecovery({
    forceReconnectSockets() {
      forceReconnectAllTeamSockets();
      if (offers("personalSpace")) forceReconnectGlobalUsersSocket();
    },
    isSocketHealthy: isTeamSocketHealthy,
    getLastMessageElapsed() {
      const ages = [...teamIdsWithSockets().map(teamLastMessageAge), globalUsersLastMessageAge()];
      const known = ages.filter((age) => age !== null);
      return known.length > 0 ? Math.min(...known) : null;
    },
  });
}
