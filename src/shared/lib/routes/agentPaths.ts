/** The addresses of the workspace's agents. Not among the others, which every start loads. */
export const agentsPath = () => "/agents";
export const agentPath = (agentId: string) => `/agents/${encodeURIComponent(agentId)}`;
export const agentSettingsPath = (agentId: string) => `${agentPath(agentId)}/settings`;
export const newAgentPath = (kindId?: string) =>
  kindId ? `/agents/new/settings?type=${encodeURIComponent(kindId)}` : "/agents/new/settings";
/** In a window of its own. */
export const agentWindowPath = (agentId: string) => `${agentPath(agentId)}/window`;
