import { useStreamAccess } from "@/entities/streams/access";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useAgentCatalogQuery, useBuiltApp } from "./queries";
import type { Agent, BuiltApp } from "./records";

/** What is shown of an agent that has a page of its own. */
export interface AgentApp extends Pick<BuiltApp, "name" | "status" | "isPublic" | "about"> {
  url: string;
  kindId: string;
}

/** The builder knows more, but has not made every agent. */
export function resolveAgentApp(built: BuiltApp | null | undefined, agent: Agent): AgentApp | null {
  const { kindId, appUrl } = agent;
  const name = agent.name || kindId;
  if (built?.hasPage && built.url) {
    return { ...built, url: built.url, name: built.name || name, kindId: built.kindId ?? kindId };
  }
  return appUrl ? { url: appUrl, name, kindId, status: "ready", isPublic: false, about: null } : null;
}

export function useAgentApp(agent: Agent | undefined): { app: AgentApp | null; isLoading: boolean } {
  const { data, isFetched, isFetching } = useBuiltApp(agent?.kindId);
  // Only for the first answer: a page that is shown must not go while the builder is asked again.
  const isLoading = !isFetched && isFetching;
  return { app: agent && !isLoading ? resolveAgentApp(data, agent) : null, isLoading };
}

/** Admins manage every agent's page, others those of the agents that they have put into the catalog. */
export function useCanManageAgentApp(teamId: string, kindId: string | undefined): boolean {
  const { isTeamAdmin, isAccessLoading } = useStreamAccess(teamId, null);
  // The catalog belongs to no workspace, and calls people by their own id; older ones by the member's.
  const viewerIds: unknown[] = [useViewerUuid(), useViewerIn(teamId)];
  const { data } = useAgentCatalogQuery(teamId, { enabled: !isTeamAdmin && !isAccessLoading });
  const creatorId = data?.find(({ id }) => id === kindId)?.creatorId;
  return isTeamAdmin || (Boolean(creatorId) && viewerIds.includes(creatorId));
}
