import { skipToken, useQuery } from "@tanstack/react-query";
import { offers } from "@/shared/config/contours";
import { keepCacheBusted } from "@/shared/lib/media-cache/bustImageCache";
import { teamCache } from "./cache";
import type { Team } from "./records";
import { getTeam } from "./settingsApi";

export const useTeamQuery = (teamId: string | null, pollMs: number | false = false) =>
  useQuery<Team>({
    queryKey: teamCache.keys.team(teamId ?? ""),
    queryFn:
      teamId && offers("workspaces")
        ? async ({ client, signal }) => {
            const team = await getTeam(teamId, signal);
            const known = teamCache.snapshotTeam(client, teamId);
            return { ...team, avatarUrl: keepCacheBusted(team.avatarUrl, known?.avatarUrl) };
          }
        : skipToken,
    // Nobody tells when the invitation that one has just sent was accepted.
    refetchOnWindowFocus: "always",
    // Where nobody polls, it still comes by itself after an outage.
    ...(pollMs && { refetchInterval: pollMs }),
  });
