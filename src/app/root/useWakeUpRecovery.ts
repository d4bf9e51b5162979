import { usesGlobalUsersDms } from "@/shared/config/contours";
import { usePageLifecycleRecovery } from "@/shared/lib/page-lifecycle/usePageLifecycleRecovery";
import { lifecycleResyncKinds } from "@/shared/lib/query/freshness";
import { queryClient } from "@/shared/lib/query/queryClient";
import { queryKindOf } from "@/shared/lib/query/queryKind";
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

const RESYNCED_KINDS: ReadonlySet<string | null> = new Set(lifecycleResyncKinds());

/** After sleep or a long time in the background: living connections, and fresh data where one looks. */
export function useWakeUpRecovery(): void {
  usePageLifecycleRecovery({
    forceReconnectSockets() {
      forceReconnectAllTeamSockets();
      if (usesGlobalUsersDms()) forceReconnectGlobalUsersSocket();
    },
    isSocketHealthy: isTeamSocketHealthy,
    invalidateStaleVisible() {
      void queryClient.invalidateQueries({
        type: "active",
        stale: true,
        predicate: ({ queryKey }) => RESYNCED_KINDS.has(queryKindOf(queryKey)),
      });
    },
    getLastMessageElapsed() {
      const ages = [...teamIdsWithSockets().map(teamLastMessageAge), globalUsersLastMessageAge()];
      const known = ages.filter((age) => age !== null);
      return known.length > 0 ? Math.min(...known) : null;
    },
  });
}
