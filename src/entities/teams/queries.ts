import { useQuery } from "@tanstack/react-query";
import { getTeam } from "./api";
import { teamCache } from "./cache";
import type { Team } from "./records";

export const useTeamQuery = (teamId: string) =>
  useQuery<Team>({
    queryKey: teamCache.keys.team(teamId),
    queryFn: ({ signal }) => getTeam(teamId, signal),
    // Nobody tells when the invitation that one has just sent was accepted.
    refetchOnWindowFocus: "always",
  });
