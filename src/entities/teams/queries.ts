import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { getTeam } from "./api";
import { teamCache } from "./cache";
import type { Team } from "./records";

export const useTeamQuery = (teamId: string) =>
  useTypedQuery<Team>("team", {
    queryKey: teamCache.keys.team(teamId),
    queryFn: ({ signal }) => getTeam(teamId, signal),
  });
