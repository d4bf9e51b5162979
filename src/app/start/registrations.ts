import { notifyManager } from "@tanstack/react-query";
import { resetAppState } from "@/app/session/resetAppState";
import { wipeForJurisdictionSwitch } from "@/app/session/wipeForJurisdictionSwitch";
import { registerOverviewFallback } from "@/entities/team-overview/api";
import { teamCache } from "@/entities/teams/cache";
import { readEntryWorkspace } from "@/entities/teams/workspaceEntry";
import { forgetActiveSavedAccount } from "@/features/accounts/savedAccounts";
import { followAnswers } from "@/features/sidebar-items/answeredRows";
import { stashExpiredReads } from "@/features/thread-messages/readIdsStash";
import { PUSH_TOKEN_KEY } from "@/features/web-push/pushTokenKey";
import { offers } from "@/shared/config/contours";
import { getDesktopBridge } from "@/shared/lib/desktop/bridge";
import { setDiagnosticsSink } from "@/shared/lib/diagnostics/breadcrumbs";
import { queryClient } from "@/shared/lib/query/queryClient";
import { tellWithPicture } from "@/shared/lib/query/tellWithPicture";
import { setGlobalUsersTokenRefresher } from "@/shared/lib/realtime/personalSocket";
import { setReplayBatchScheduler } from "@/shared/lib/realtime/ReplayHold";
import { setTeamSocketTokenRefresher } from "@/shared/lib/realtime/teamSockets";
import { onExpiredPush } from "@/shared/lib/realtime/WaitingPushes";
import { registerSignOutStep, setSessionHooks } from "@/shared/lib/session/hooks";
import { refreshAccessToken } from "@/shared/lib/session/refresh";
import {
  fetchTeamToken,
  fetchTeamTokenFresh,
  invalidateTeamToken,
  replaceRefusedToken,
} from "@/shared/lib/session/teamTokens";
import { configureWithTeamToken } from "@/shared/lib/session/withTeamToken";
import { readLocal } from "@/shared/lib/storage/localStore";

/** What the lower layers take from above. Before anything of them runs. */
export function registerAll(): void {
  notifyManager.setScheduler(tellWithPicture);
  configureWithTeamToken({
    fetchTeamToken,
    fetchTeamTokenFresh,
    invalidateTeamToken,
    onTokenRefreshed: (teamId, token) => void teamCache.setTeamToken(queryClient, teamId, token),
  });
  setTeamSocketTokenRefresher(replaceRefusedToken);
  onExpiredPush(stashExpiredReads);
  setReplayBatchScheduler((deliver) => notifyManager.batch(deliver));
  // Without data, which may hold what people write.
  setDiagnosticsSink((category, event) => getDesktopBridge()?.log?.(`logger:${category}`, event));
  registerOverviewFallback(async (...workspace) => {
    const { loadStreamsOverview } = await import("@/entities/team-overview/fallback");
    return loadStreamsOverview(...workspace);
  });
  followAnswers(queryClient);
  // A session that ran out while the client was closed ends before anything else is loaded.
  registerSignOutStep(async () => {
    if (!readLocal(PUSH_TOKEN_KEY)) return;
    const { unregisterPushToken } = await import("@/features/web-push/pushToken");
    await unregisterPushToken();
  });
  setSessionHooks({
    resetAppState,
    wipeForJurisdictionSwitch,
    forgetActiveSavedAccount,
    pageWorkspace: readEntryWorkspace,
  });
  if (offers("personalSpace")) {
    setGlobalUsersTokenRefresher(
      async (_, refused) => (await refreshAccessToken({ rejectedAccess: refused })).access,
    );
  }
}
