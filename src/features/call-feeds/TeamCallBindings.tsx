import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useLocation } from "react-router";
import { useCallStore } from "@/entities/calls/store";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { mirrorCallWindowWakeLock } from "@/shared/lib/callWindow/wakeLock";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { parseStreamLocation } from "@/shared/lib/routes/parsers";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { useCallWindowRosterMirror } from "./useCallWindowRosterMirror";
import { useSipCallStates } from "./useSipCallStates";
import { type StreamCallsOptions, useStreamCallEvents } from "./useStreamCallEvents";
import { useUserCallEvents } from "./useUserCallEvents";

/** Keeps true what this window knows of the workspace's calls, whatever page it shows. */
export function TeamCallBindings({ teamId }: { teamId: string | null }) {
  useUserCallEvents(teamId);
  useSipCallStates(teamId);
  useClearEndedCallFromCaches();
  useCallWindowRosterMirror();
  useEffect(mirrorCallWindowWakeLock, []);

  const { pathname } = useLocation();
  const openId = normalizeWireId(parseStreamLocation(pathname)?.streamId);
  const idsWithCalls = useCallStore(
    useSameSelection(({ calls }) => Object.values(calls).map(({ streamId }) => streamId)),
  );
  // Guests of a single chat may not hear its stream.
  const streams = useTeamOverviewSelect(teamId, listStreams).data ?? [];
  return streams
    .filter(({ id, isSystem }) => isSystem || id === openId || idsWithCalls.includes(id))
    .map(({ id, isSystem }) => (
      // Some services keep the chats of the workspace in a stream of their own.
      <StreamCalls key={id} teamId={teamId} streamId={id} surface={isSystem ? "chat" : "thread"} />
    ));
}

const listStreams = ({ streams }: TeamOverviewSnapshot) =>
  streams.map(({ id, isSystem }) => ({ id, isSystem }));

function StreamCalls(stream: StreamCallsOptions) {
  useStreamCallEvents(stream);
  return null;
}

/** Lists that were loaded during a call would go on showing it. */
function useClearEndedCallFromCaches(): void {
  const client = useQueryClient();
  useEffect(
    () =>
      useCallStore.subscribe(({ ended }, before) => {
        if (ended === before.ended) return;
        for (const key of Object.keys(ended)) {
          const { teamId, threadId = "" } = before.calls[key] ?? {};
          const isNews = ended[key] !== before.ended[key];
          if (isNews && teamId) boardThreadsCache.clearActiveCallEverywhere(client, teamId, threadId);
        }
      }),
    [client],
  );
}
