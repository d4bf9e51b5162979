import { skipToken, useQuery } from "@tanstack/react-query";
import { offers } from "@/shared/config/contours";
import { getTeam } from "./api";
import { teamCache } from "./cache";
import type { Team } from "./records";

export const useTeamQuery = (teamId: string | null) =>
  useQuery<Team>({
    queryKey: teamCache.keys.team(teamId ?? ""),
    queryFn: teamId && offers("workspaces") ? ({ signal }) => getTeam(teamId, signal) : skipToken,
    // Nobody tells when the invitation that one has just sent was accepted.
    refetchOnWindowFocus: "always",
  });
