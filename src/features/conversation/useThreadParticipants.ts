import { useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { listTeamDigitalUsers, selectTeamAgents, selectTeamUsers } from "@/entities/team-overview/selectors";
import type { ThreadDetails } from "@/entities/threads/records";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import type { ThreadParticipantsData, ThreadPerson } from "./threadData";

const memberChanges = loadAfterStart(() => import("./memberChanges"));

type Id = string;

const NOBODY: ThreadPerson[] = [];

/** Who is in a conversation, who else could be, and what changes it. */
export function useThreadParticipants({
  teamId,
  threadId,
  details,
  resource = "thread",
  streamId,
}: {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  details: ThreadDetails | null | undefined;
  resource?: ThreadResource;
  streamId?: Id | null;
}): ThreadParticipantsData {
  const queryClient = useQueryClient();
  const availableParticipants = useTeamOverviewSelect(teamId, selectTeamUsers).data ?? NOBODY;
  const availableAgents = useTeamOverviewSelect(teamId, selectTeamAgents).data ?? NOBODY;
  const availableApps = useTeamOverviewSelect(teamId, listTeamDigitalUsers).data ?? NOBODY;

  const actions = useMemo(() => {
    const load = async () => {
      const { createMemberChanges } = await memberChanges.load();
      const available = [...availableParticipants, ...availableAgents, ...availableApps];
      return createMemberChanges({ queryClient, teamId, threadId, details, resource, streamId, available });
    };
    return {
      onRemoveParticipant: async (userId: Id) => (await load()).onRemoveParticipant(userId),
      onChangeParticipants: async (userIds: Id[]) => (await load()).onChangeParticipants(userIds),
      onChangeResponsible: async (userId: Id | null) => (await load()).onChangeResponsible(userId),
      onChangeAgents: async (agentIds: Id[]) => (await load()).onChangeAgents(agentIds),
      onRemoveAgent: async (agentId: Id) => (await load()).onRemoveAgent(agentId),
      onChangeApps: async (appIds: string[]) => (await load()).onChangeApps(appIds),
      onRemoveApp: async (appId: Id) => (await load()).onRemoveApp(appId),
    };
  }, [
    queryClient,
    teamId,
    threadId,
    details,
    resource,
    streamId,
    availableParticipants,
    availableAgents,
    availableApps,
  ]);

  return useMemo(
    () => ({
      ...actions,
      participants: details?.users,
      responsibleId: details?.responsibleUser?.id ?? null,
      availableParticipants,
      agents: details?.agents,
      availableAgents,
      apps: details?.digitalUsers,
      availableApps,
    }),
    [actions, details, availableParticipants, availableAgents, availableApps],
  );
}
