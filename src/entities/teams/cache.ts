import type { QueryClient } from "@tanstack/react-query";
import { patchQueryData, readQueryData } from "@/shared/lib/query/cacheAccess";
import { teamTokenKey } from "@/shared/lib/session/useTeamTokenQuery";
import type { Team } from "./records";

const keys = { team: (teamId: string) => ["team", teamId] as const };

/** The sign-in service's records of workspaces, and their tokens. */
export const teamCache = {
  keys,
  /** For who renews a token without asking the query for it. */
  setTeamToken: (client: QueryClient, teamId: string, token: string) =>
    client.setQueryData(teamTokenKey(teamId), token),
  applyTeamPatch: (client: QueryClient, teamId: string, patch: Partial<Team>) =>
    patchQueryData<Team>(client, keys.team(teamId), (team) => team && { ...team, ...patch }),
  snapshotTeam: (client: QueryClient, teamId: string) => readQueryData<Team>(client, keys.team(teamId)),
};
