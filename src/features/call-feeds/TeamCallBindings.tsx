/*
 * Mounts what follows the workspace's calls, and renders only TeamCalls, which needs the stream on
 * screen and gets it from the path. When a call ends in the call store, a subscription also takes
 * it out of the cached lists of threads.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useLocation } from "react-router";
import { useCallStore } from "@/entities/calls/store";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { mirrorCallWindowWakeLock } from "@/shared/lib/callWindow/wakeLock";
import { parseStreamLocation } from "@/shared/lib/routes/parsers";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { TeamCalls } from "./TeamCalls";
import { useCallWindowRosterMirror } from "./useCallWindowRosterMirror";
import { useSipCallStates } from "./useSipCallStates";

/** Keeps true what the lists and docks of this window show of the workspace's calls, whatever page it shows. */
export function TeamCallBindings({ teamId }: { teamId: string | null }) {
  useSipCallStates(teamId);
  useClearEndedCallFromCaches();
  useCallWindowRosterMirror();
  useEffect(mirrorCallWindowWakeLock, []);
  const { pathname } = useLocation();
  const openId = normalizeWireId(parseStreamLocation(pathname)?.streamId);
  return <TeamCalls teamId={teamId} openId={openId} />;
}

/** Lists that were loaded during a call would go on showing it. */
function useClearEndedCallFromCaches(): void {
  const client = useQueryClient();
  useEffect(
    () =>
      useCallStore.subscribe(({ ended }, before) => {
        // The store changes for many other reasons, and those leave `ended` the same object.
        if (ended === before.ended) return;
        for (const key of Object.keys(ended)) {
          // Read from the state before the change, as the new one may no longer hold the call.
          const { teamId, threadId = "" } = before.calls[key] ?? {};
          // Earlier ends stay among the keys: if `ended` goes from a to a and b, only b is
          // cleared.
          const isNews = ended[key] !== before.ended[key];
          if (isNews && teamId) boardThreadsCache.clearActiveCallEverywhere(client, teamId, threadId);
        }
      }),
    [client],
  );
}
