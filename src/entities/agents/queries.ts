import { type UseQueryResult, useQueries, useQuery } from "@tanstack/react-query";
import { useTeamsStore } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { EXTERNAL_SOURCE_META } from "@/shared/lib/query/degradedConnection";
import { errorRefetchInterval } from "@/shared/lib/session/queryPolicies";
import { fetchAgent, fetchAgentCatalog, fetchBuiltApp, fetchTeamAgents, fetchTeamAgentTokens } from "./api";
import { agentsCache } from "./cache";
import type { Agent, AgentDetails, AgentKind, AgentToken, BuiltApp } from "./records";

const { keys } = agentsCache;

interface Enabled {
  enabled?: boolean;
}

export function useTeamAgentsQuery(
  teamId: string | null | undefined,
  { enabled = true }: Enabled = {},
): UseQueryResult<Agent[]> {
  return useQuery<Agent[]>({
    queryKey: keys.list(teamId ?? "0"),
    queryFn: ({ signal }) => fetchTeamAgents(teamId ?? "", { signal }),
    enabled: enabled && Boolean(teamId) && offers("channels"),
    refetchInterval: errorRefetchInterval,
  });
}

/** One agent, with those who manage it. */
export function useAgentQuery(teamId: string, agentId: string | null): UseQueryResult<AgentDetails> {
  return useQuery({
    queryKey: keys.single(teamId, agentId ?? "0"),
    queryFn: ({ signal }) => fetchAgent(teamId, agentId ?? "", { signal }),
    enabled: agentId !== null,
  });
}

export function useAgentCatalogQuery(
  teamId: string,
  { enabled = true }: Enabled = {},
): UseQueryResult<AgentKind[]> {
  return useQuery({
    queryKey: keys.catalog(teamId),
    queryFn: ({ signal }) => fetchAgentCatalog(teamId, { signal }),
    enabled,
  });
}

const UNDER_WAY = ["pending", "building", "redeploying"];
const BUILD_CHECK_MS = 3000;

/** An agent as the builder knows it, followed while it is being built. */
export function useBuiltApp(kindId: string | undefined): UseQueryResult<BuiltApp | null> {
  return useQuery({
    queryKey: ["builder-app", kindId ?? "__none__"],
    queryFn: ({ signal }) => fetchBuiltApp(kindId ?? "", { signal }),
    enabled: kindId !== undefined,
    refetchInterval: ({ state }) => UNDER_WAY.includes(state.data?.status ?? "") && BUILD_CHECK_MS,
    // What the workspace knows of the agent does as well.
    retry: false,
    meta: EXTERNAL_SOURCE_META,
  });
}

/** That of the workspace, else the only one that any workspace of the viewer has. */
export function findAgentToken(
  tokensByTeam: ReadonlyMap<string, readonly AgentToken[]>,
  teamId: string,
  kindId: string,
): string | null {
  const newestOf = (tokens: readonly AgentToken[] = []) =>
    tokens.filter((token) => token.kindId === kindId).toSorted((a, b) => b.expiresAt - a.expiresAt)[0];
  const own = newestOf(tokensByTeam.get(teamId));
  if (own) return own.token;
  const [only, ...others] = [...tokensByTeam.values()].flatMap((tokens) => newestOf(tokens) ?? []);
  return only && others.length === 0 ? only.token : null;
}

/** Lets the viewer into the page of an agent. */
export function useAgentToken(teamId: string, kindId: string, { enabled = true }: Enabled = {}) {
  const teams = useTeamsStore((state) => state.list);
  return useQueries({
    queries: teams.map(({ id }) => ({
      queryKey: ["team-agent-tokens", id],
      queryFn: ({ signal }: { signal: AbortSignal }) => fetchTeamAgentTokens(id, { signal }),
      enabled,
      refetchInterval: errorRefetchInterval,
    })),
    combine(results) {
      const tokensByTeam = new Map(teams.map(({ id }, index) => [id, results[index]?.data ?? []]));
      const token = findAgentToken(tokensByTeam, teamId, kindId);
      return {
        token,
        isLoading: !token && results.some((result) => result.isLoading),
        isError: !token && results.some((result) => result.isError),
      };
    },
  });
}
