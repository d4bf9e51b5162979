import { hashKey, notifyManager, type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useCallback, useSyncExternalStore } from "react";
import { findMember } from "@/entities/users/records";
import { useViewerStore, useViewerUuid } from "@/entities/users/viewerStore";
import { memoByRow } from "@/shared/lib/memoByRow";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { queryClient } from "@/shared/lib/query/queryClient";
import { asMemberId, type MemberId, type PersonId } from "@/shared/lib/wire/ids";
import { teamOverviewCache } from "./cache";
import type { TeamOverviewSnapshot } from "./records";

type TeamRef = string | null | undefined;

const overviewKey = (teamId: TeamRef) => teamOverviewCache.keys.snapshot({ teamId: teamId ?? "" });

const memberIds = memoByRow<MemberId | undefined>();

/** The personal space, and workspaces that don't number their members, call people by their own id. */
function memberIn(client: QueryClient, teamId: TeamRef, viewer: PersonId): MemberId {
  const users = readQueryData<TeamOverviewSnapshot>(client, overviewKey(teamId))?.users;
  const id = users && memberIds(users, [viewer], () => findMember(users, viewer)?.id);
  return id ?? asMemberId(viewer);
}

/** Who the viewer is there: in this workspace, on screen or not, or in the personal space (`""`). */
export function viewerIn(teamId: TeamRef): MemberId | null {
  const { viewer } = useViewerStore.getState();
  return viewer && memberIn(queryClient, teamId, viewer.uuid);
}

export function useViewerIn(teamId: TeamRef): MemberId | null {
  const client = useQueryClient();
  const viewer = useViewerUuid();
  // Not as one more reader of the query: that would load the overview wherever somebody is compared with the viewer.
  const subscribe = useCallback(
    (tell: () => void) => {
      const overview = hashKey(overviewKey(teamId));
      const tellSoon = notifyManager.batchCalls(tell);
      return client.getQueryCache().subscribe(({ type, query }) => {
        if (type === "updated" && query.queryHash === overview) tellSoon();
      });
    },
    [client, teamId],
  );
  return useSyncExternalStore(subscribe, () => viewer && memberIn(client, teamId, viewer));
}
