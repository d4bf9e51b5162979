import { useEffect, useMemo } from "react";
import { useTeamQuery } from "@/entities/teams/queries";
import { queryClient } from "@/shared/lib/query/queryClient";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import { teamOverviewCache } from "./cache";
import { useTeamOverviewSelect } from "./queries";
import { selectTeamUsers } from "./selectors";

/**
 * For whoever lists the people of a workspace: nobody tells when somebody joins it. Its own record names all members, and
 * is small beside the overview, which has to be loaded only when somebody is missing there.
 */
export function useNewcomers(teamId: string | null): void {
  const members = useTeamQuery(teamId).data?.members;
  const users = useTeamOverviewSelect(teamId, selectTeamUsers).data;
  const newcomers = useMemo(() => {
    const known = new Set<AnyPersonId | undefined>(users?.flatMap(({ id, uuid }) => [id, uuid]));
    const missing = users && members?.filter(({ id }) => !known.has(id));
    return missing?.map(({ id }) => id).join();
  }, [members, users]);
  // Each of them is asked for, also who joins while the overview with the one before him is on its way.
  useEffect(() => {
    if (teamId && newcomers) teamOverviewCache.refetchSoon(queryClient, { teamId });
  }, [teamId, newcomers]);
}
