import { withStreamPeople } from "@/entities/streams/queries";
import type { TeamDigitalUser } from "@/entities/team-overview/selectors";
import { type Choice, type ChoiceGroup, findChoices } from "@/features/choose-people/choices";
import type { ThreadPerson } from "@/features/conversation/threadData";
import { useTeamPeopleSearch } from "@/features/search/useTeamSearchResults";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { ChatInviteAudience } from "./useChatInviteAudience";

interface Candidate extends ThreadPerson {
  username?: string | null;
}

/** Among whom one chooses. */
export interface InviteeSource {
  people: readonly Candidate[];
  members: readonly ThreadPerson[];
  apps: readonly TeamDigitalUser[];
  appsInChat: readonly ThreadPerson[];
  audience: ChatInviteAudience;
}

/** Who may be added to a chat and is found by the text, also beyond the people whom this client knows. */
export function useInvitees(teamId: string | undefined, source: InviteeSource, text: string) {
  const { t } = useI18n();
  const { people, audience } = source;
  const search = useTeamPeopleSearch(teamId ?? null, text, audience.canInviteOutsiders);
  const strangers = search.people
    .filter(({ userId }) => !people.some(({ id }) => id === userId))
    .map(({ userId, title, username, avatarUrl }) => ({
      id: userId,
      name: title,
      username,
      avatarUrl,
    }));
  const all = inviteeGroups({ ...source, people: [...people, ...strangers] });
  const groups = all.map(({ heading, note, ...group }) => ({
    ...group,
    heading: t(heading),
    ...(note && { note: t(note) }),
    items: findChoices(group.items, text),
  }));
  return {
    groups,
    isSearching: search.isSearching,
    isNobodyLeft: all.every(({ items }) => items.length === 0),
  };
}

/** Those who may still come, guests apart from those who see the whole team. */
export function inviteeGroups({ people, members, apps, appsInChat, audience }: InviteeSource): ChoiceGroup[] {
  const isIn = (list: readonly ThreadPerson[], id: string) => list.some((person) => person.id === id);
  const candidates = withStreamPeople(people, audience.streamPeople)
    .filter(({ id }) => !isIn(members, id) && audience.allowsUser(id))
    .map(toChoice);
  const bots = apps
    .filter(({ id }) => !isIn(appsInChat, id) && audience.allowsApp(id))
    .map((app): Choice => ({ ...app, kind: "bot" }));
  return [
    { key: "people", heading: "", items: candidates.filter(({ id }) => !audience.isOutsider(id)) },
    {
      key: "guests",
      heading: "Не в команде",
      note: "В команду не добавятся, увидят только этот чат",
      items: candidates.filter(({ id }) => audience.isOutsider(id)),
    },
    { key: "apps", heading: "Приложения", items: bots },
  ];
}

const toChoice = ({ id, name, avatarUrl = null, username }: Candidate): Choice => ({
  kind: "user",
  id,
  name,
  avatarUrl,
  ...(username && { keywords: [username] }),
});
