import { useMemo } from "react";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import { useStreamMembers } from "@/entities/streams/queries";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamAgents } from "@/entities/team-overview/selectors";
import { type NamedItem, namesById } from "./mentionPeople";
import type { MentionPlace, ReferenceLists } from "./useMentionSources";

interface LabelSources extends MentionPlace, ReferenceLists {
  participants?: readonly NamedItem[];
}

/** The name behind a mention, for where text is only shown. */
export function useMentionLabelResolver({
  teamId,
  streamId,
  isGuestThread,
  participants,
  threadDocuments,
  threadContacts,
  threadRelations,
}: LabelSources): MentionNameResolver {
  const roster = useStreamMembers(teamId, streamId, { enabled: !isGuestThread }).data;
  const teamAgents = useTeamOverviewSelect(teamId, selectTeamAgents).data;
  const botNames = teamMembersStore((state) => state.digitalUserNames);
  const memberIds = teamMembersStore(({ uuidIndex }) => uuidIndex);

  return useMemo(() => {
    const participantNames = namesById(participants);
    const streamUsers = namesById(roster?.users);
    const streamAgents = namesById(roster?.agents);
    const workspaceAgents = namesById(teamAgents);
    const documents = namesById(threadDocuments);
    const contacts = namesById(threadContacts);
    const relations = new Map(
      threadRelations?.map(({ entityType, id, name }) => [`${entityType}:${id}`, name ?? ""]),
    );
    const nameOfUser = (id: string) =>
      participantNames.get(id) || streamUsers.get(id) || botNames.get(id.toLowerCase());
    const find = (entityType: string, id: string) => {
      switch (entityType) {
        case "user":
          return nameOfUser(id) || nameOfUser(memberIds.get(id.toLowerCase()) ?? "");
        case "agent":
          return streamAgents.get(id) || workspaceAgents.get(id) || botNames.get(id.toLowerCase());
        case "document":
          return documents.get(id);
        case "contact":
          return contacts.get(id);
        case "thread":
        case "channel-thread":
          return relations.get(`${entityType}:${id}`);
      }
      return undefined;
    };
    return (entityType, id) => find(entityType, id) || undefined;
  }, [
    participants,
    roster,
    teamAgents,
    botNames,
    memberIds,
    threadDocuments,
    threadContacts,
    threadRelations,
  ]);
}
