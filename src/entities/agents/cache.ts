import type { QueryClient } from "@tanstack/react-query";
import { patchQueryData } from "@/shared/lib/query/cacheAccess";
import type { Agent, AgentDetails } from "./records";

const keys = {
  catalog: (teamId: string) => ["agent-catalog", teamId],
  list: (teamId: string) => ["agents", teamId],
  single: (teamId: string, agentId: string) => ["agent", teamId, agentId],
};

const patchList = (client: QueryClient, teamId: string, change: (agents: Agent[]) => Agent[]) =>
  patchQueryData<Agent[]>(client, keys.list(teamId), (agents) => agents && change(agents));

/** The agents of a workspace. */
export const agentsCache = {
  keys,

  refetchListNow: (client: QueryClient, teamId: string) =>
    client.invalidateQueries({ queryKey: keys.list(teamId) }),

  insert: (client: QueryClient, teamId: string, agent: Agent) =>
    patchList(client, teamId, (agents) =>
      agents.some(({ id }) => id === agent.id) ? agents : [...agents, agent],
    ),
  applyPatch(client: QueryClient, teamId: string, agentId: string, patch: Partial<AgentDetails>): void {
    patchQueryData<AgentDetails>(
      client,
      keys.single(teamId, agentId),
      (agent) => agent && { ...agent, ...patch },
    );
    const { adminIds: _, ...shown } = patch;
    patchList(client, teamId, (agents) =>
      agents.map((agent) => (agent.id === agentId ? { ...agent, ...shown } : agent)),
    );
  },
  remove(client: QueryClient, teamId: string, agentId: string): void {
    patchList(client, teamId, (agents) => agents.filter(({ id }) => id !== agentId));
    client.removeQueries({ queryKey: keys.single(teamId, agentId) });
  },
};
