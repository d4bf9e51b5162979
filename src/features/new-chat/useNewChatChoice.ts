import { useMemo } from "react";
import { usePhoneBook } from "@/entities/contacts/phoneBook";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { listTeamDigitalUsers, overviewHasChatPeers } from "@/entities/team-overview/selectors";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { searchPhoneBook } from "./phoneBookSearch";

interface PickedPerson {
  kind: "user";
  id: string;
  name: string;
  avatarUrl: string | null;
}

interface PickedBot extends Omit<PickedPerson, "kind"> {
  kind: "bot";
  appId: string;
}

/** Somebody who may be in a new chat. */
export type Candidate = PickedPerson | PickedBot;

export const keyOfPick = ({ kind, id }: Candidate) => `${kind}:${id}`;

function selectDirectory(snapshot: TeamOverviewSnapshot) {
  return {
    people: snapshot.users.flatMap(({ id, uuid, name, avatarUrl = null, isBlockedBy = false }) => {
      const personId = normalizeWireId(uuid ?? id);
      return personId ? { kind: "user" as const, id: personId, name, avatarUrl, isBlockedBy } : [];
    }),
    bots: listTeamDigitalUsers(snapshot).map((bot): PickedBot => ({ ...bot, kind: "bot" })),
    /** With whom there is a chat already. */
    peerIds: snapshot.chats.flatMap((chat) => normalizeWireId(chat.peer?.id) ?? []),
    hasOptionalTitles: overviewHasChatPeers(snapshot),
  };
}

/** Everybody whom the text finds: people and bots of the workspace, and who stands in the user's phone book. */
export function useNewChatChoice(teamId: string | null, text: string, invitedPhones: ReadonlySet<string>) {
  const viewerId = normalizeWireId(useViewerUuid());
  const query = text.trim();
  const { data: directory, isLoading } = useTeamOverviewSelect(teamId, selectDirectory);
  const book = usePhoneBook(query !== "");
  const peerIds = useMemo(() => new Set(directory?.peerIds), [directory]);
  const blockerIds = useMemo(
    () => new Set(directory?.people.filter(({ isBlockedBy }) => isBlockedBy).map(({ id }) => id)),
    [directory],
  );

  const found = useMemo(() => {
    const isFound = ({ name }: Candidate) => matchesSearchText(name, query);
    const people = directory?.people.filter((person) => person.id !== viewerId && isFound(person)) ?? [];
    const bots = directory?.bots.filter(isFound).sort((a, b) => a.name.localeCompare(b.name, "ru")) ?? [];
    const listedIds = new Set([viewerId, ...people.map(({ id }) => id)]);
    const contacts = searchPhoneBook(
      book.entries,
      query,
      ({ phone, user }) => invitedPhones.has(phone) || (user !== null && listedIds.has(user.id)),
    );
    return { people, bots, ...contacts };
  }, [directory, book.entries, query, viewerId, invitedPhones]);

  return {
    ...found,
    query,
    isEmpty: Object.values(found).every((list) => list.length === 0),
    isLoading: isLoading || book.isLoading,
    isBookCut: book.hasMore && query !== "",
    hasOptionalTitles: directory?.hasOptionalTitles ?? false,
    hasChat: ({ id }: Candidate) => peerIds.has(id),
    isBlocked: ({ id }: Candidate) => blockerIds.has(id),
  };
}
