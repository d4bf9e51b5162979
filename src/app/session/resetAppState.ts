import { forgetConversations } from "@/entities/conversations/rows";
import { clearRelationCopiesHidden } from "@/entities/relations/hiddenCopiesStore";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useTeamsStore } from "@/entities/teams/store";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { useViewerStore } from "@/entities/users/viewerStore";
import { resetSingleFlights } from "@/shared/lib/async/singleFlight";
import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { useBlockedUserStore } from "@/shared/lib/http/blockedUser";
import { clearAttachmentImageCache } from "@/shared/lib/media-cache/attachmentImages";
import { clearDesktopMediaCache } from "@/shared/lib/media-cache/desktopMediaCache";
import { clearMediaBlobStore } from "@/shared/lib/media-cache/mediaBlobStore";
import { purgePersistedQueries } from "@/shared/lib/query/persister";
import { queryClient } from "@/shared/lib/query/queryClient";
import { cancelRefetches } from "@/shared/lib/query/refetchSoon";
import { clearDeliveryCursors } from "@/shared/lib/realtime/deliveryCursors";
import { disconnectGlobalUsersSocket } from "@/shared/lib/realtime/personalSocket";
import { disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { invalidateTeamToken } from "@/shared/lib/session/teamTokens";
import { resetTeamTokenWarmup } from "@/shared/lib/session/withTeamToken";
import { removePrivateStorage } from "./privateStorage";
import { keepTypedWords, mayKeepTypedWords, typedWordsSteps } from "./typedWords";

/** In this order: what still writes is stopped first, and no connection brings news to a store that was emptied. */
const steps = (keepsTyped: boolean): (() => unknown)[] => [
  cancelRefetches,
  () => queryClient.clear(),
  purgePersistedQueries,
  clearMediaBlobStore,
  clearAttachmentImageCache,
  clearDesktopMediaCache,
  invalidateTeamToken,
  ...resetStepsOf("work"),
  disconnectAllTeamSockets,
  disconnectGlobalUsersSocket,
  resetTeamTokenWarmup,
  () => useViewerStore.getState().reset(),
  () => useTeamsStore.getState().reset(),
  () => teamMembersStore.getState().reset(),
  () => usePresenceStore.getState().reset(),
  clearDeliveryCursors,
  resetSingleFlights,
  clearRelationCopiesHidden,
  ...(keepsTyped ? [] : typedWordsSteps()),
  forgetConversations,
  ...resetStepsOf("state"),
  () => removePrivateStorage({ keepsTyped }),
  () => useBlockedUserStore.getState().clear(),
];

/**
 * Forgets everything of the signed-in user but the tokens. All that this page holds is gone when it returns; the promise
 * ends when the browser's databases are empty too. Neither ever fails: what a step leaves behind must not save the rest.
 * Whoever has just signed in gets back what he had typed when his last session ended by itself.
 */
export function resetAppState(nextUserId?: string | null): Promise<void> {
  authDebugLog("RESET_APP_STATE_START");
  const unfinished = steps(mayKeepTypedWords(nextUserId)).map(async (step) => {
    try {
      await step();
    } catch (error) {
      console.error("resetAppState: шаг не удался", error);
    }
  });
  authDebugLog("RESET_APP_STATE_DONE");
  return Promise.all(unfinished).then(() => {});
}

/** For a session that has ended by itself. */
export const resetExpiredSession = (): Promise<void> => resetAppState(keepTypedWords());
