import { type UseQueryResult, useQuery } from "@tanstack/react-query";
import { fetchTeamTokenWithFallback } from "./teamTokens";

export const teamTokenKey = (teamId?: string) => ["team-token", teamId ?? "no-team"] as const;

/** The bearer token of a workspace, renewed before it expires. */
export function useTeamTokenQuery(teamId?: string): UseQueryResult<string> {
  return useQuery({
    queryKey: teamTokenKey(teamId),
    queryFn: ({ signal }) => fetchTeamTokenWithFallback(teamId ?? "", { signal }),
    enabled: Boolean(teamId),
  });
}
