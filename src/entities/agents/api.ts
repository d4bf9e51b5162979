import { getApiTarget, getAuthApiBase, getOrchestratorOrigin, getTeamApiBase } from "@/shared/config/apiBase";
import { ApiError } from "@/shared/lib/http/ApiError";
import { unrecognisedAnswer } from "@/shared/lib/http/answer";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { findNew, makeOnce, saveSurely } from "@/shared/lib/http/makeOnce";
import { pathSegment } from "@/shared/lib/http/pathSegment";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeamData, requestTeamRecord } from "@/shared/lib/session/requestTeam";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { toWireId } from "@/shared/lib/wire/wireId";
import {
  type Agent,
  type AgentDetails,
  type AgentKind,
  type AgentToken,
  type BuiltApp,
  parseAgent,
  parseAgentDetails,
  parseAgentKind,
  parseAgentToken,
  parseBuiltApp,
} from "./records";

interface Cancellable {
  signal?: AbortSignal;
}

const agentPath = (agentId: string) => `/agents/${pathSegment(agentId)}`;

export async function fetchTeamAgents(teamId: string, { signal }: Cancellable = {}): Promise<Agent[]> {
  const data = await requestTeamData(teamId, "/agents", { signal });
  const agents = asRecord(data)?.agents;
  if (!Array.isArray(agents)) throw unrecognisedAnswer(data, "/agents");
  return parseList(agents, parseAgent);
}

export const fetchAgent = async (
  teamId: string,
  agentId: string,
  { signal }: Cancellable = {},
): Promise<AgentDetails> => requestTeamRecord(teamId, agentPath(agentId), parseAgentDetails, { signal });

/** What can be set of an agent. */
export type AgentSettings = Pick<AgentDetails, "name" | "description" | "kindId" | "adminIds">;

const settingsToWire = ({ name, description, adminIds }: AgentSettings) => ({
  name: name.trim(),
  description: description.trim(),
  user_admin_ids: adminIds.map(toWireId),
});

/** Gives the agent as far as the service tells of it: at least its id. */
export async function createAgent(teamId: string, settings: AgentSettings): Promise<Agent> {
  const { user_admin_ids, ...content } = settingsToWire(settings);
  const body = {
    ...content,
    agent_global_id: settings.kindId,
    // Without them the service names whoever has taken it.
    ...(user_admin_ids.length > 0 && { user_admin_ids }),
  };
  const list = () => fetchTeamAgents(teamId);
  return makeOnce(
    () => requestTeamRecord(teamId, "/agents", parseAgent, { method: "POST", body }),
    findNew(
      await list().catch(() => null),
      list,
      ({ name, kindId }) => name === body.name && kindId === settings.kindId,
    ),
  );
}

/** `join` puts the changes together with what others have changed meanwhile. Gives what holds then. */
export async function updateAgent(
  teamId: string,
  agentId: string,
  join: (newest: AgentSettings) => AgentSettings,
): Promise<AgentSettings> {
  const save = async () => {
    const joined = join(await fetchAgent(teamId, agentId));
    await requestTeamData(teamId, agentPath(agentId), { method: "PATCH", body: settingsToWire(joined) });
    return joined;
  };
  return saveSurely(save);
}

export async function deleteAgent(teamId: string, agentId: string): Promise<void> {
  await requestTeamData(teamId, agentPath(agentId), { method: "DELETE" });
}

/** What can be taken. The sign-in service knows it, where workspaces have services of their own. */
export async function fetchAgentCatalog(teamId: string, { signal }: Cancellable = {}): Promise<AgentKind[]> {
  const isFixed = getApiTarget().kind === "fixed";
  const url = isFixed ? `${getTeamApiBase(teamId)}/agents` : `${getAuthApiBase()}/agents/`;
  const answer = await requestWithAuthSession(
    (token) => apiRequest<unknown>(url, { headers: buildAuthHeaders({ token, teamId }), signal }),
    { signal, on401AfterRefresh: "http-error" },
  );
  return parseList(readListPage(answer, ["agents"]).items, parseAgentKind);
}

/** Null for an agent that the builder has not made. */
export async function fetchBuiltApp(kindId: string, { signal }: Cancellable = {}): Promise<BuiltApp | null> {
  const url = `${getOrchestratorOrigin()}/api/apps/${pathSegment(kindId)}`;
  try {
    const answer = await requestWithAuthSession(
      (token) =>
        apiRequest<unknown>(url, {
          // Else a tunnel in front of the builder answers with a page of its own.
          headers: { ...buildAuthHeaders({ token }), "ngrok-skip-browser-warning": "true" },
          signal,
        }),
      { signal },
    );
    return parseBuiltApp(asRecord(asRecord(answer)?.data) ?? answer);
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  }
}

export async function fetchTeamAgentTokens(
  teamId: string,
  { signal }: Cancellable = {},
): Promise<AgentToken[]> {
  const url = `${getAuthApiBase()}/teams/${pathSegment(teamId)}/agents/tokens`;
  const answer = await requestWithAuthSession(
    (token) => apiRequest<unknown>(url, { headers: buildAuthHeaders({ token }), signal }),
    { signal },
  );
  return parseList(asRecord(asRecord(answer)?.data)?.tokens, parseAgentToken);
}
