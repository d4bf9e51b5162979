import { BookUser, Bot, UserPlus, UsersRound } from "lucide-react";
import { useMemo } from "react";
import { useAddableBotsFilter } from "@/entities/apps/addableBots";
import { type PhoneBookEntry, usePhoneBook } from "@/entities/contacts/phoneBook";
import { isNotes } from "@/entities/team-overview/peers";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { listTeamDigitalUsers, overviewHasChatPeers } from "@/entities/team-overview/selectors";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { type Choice, type ChoiceGroup, findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { phoneBookHint, phoneBookName, searchPhoneBook } from "./phoneBookSearch";

function selectDirectory(snapshot: TeamOverviewSnapshot) {
  const peerIds = new Set(snapshot.chats.map(({ peer }) => normalizeWireId(peer?.id)));
  const people = snapshot.users.flatMap(
    ({ id, uuid, name, avatarUrl = null, isBlockedBy = false }): Choice[] => {
      const personId = normalizeWireId(uuid ?? id);
      if (!personId) return [];
      return [
        {
          kind: "user",
          id: personId,
          name,
          avatarUrl,
          isBlocked: isBlockedBy,
          hasChat: peerIds.has(personId),
        },
      ];
    },
  );
  const bots = listTeamDigitalUsers(snapshot).map(
    (bot): Choice => ({ ...bot, kind: "bot", hasChat: peerIds.has(bot.id) }),
  );
  return {
    people,
    bots: bots.sort((a, b) => a.name.localeCompare(b.name, "ru")),
    hasOptionalTitles: overviewHasChatPeers(snapshot),
    hasNotes: snapshot.chats.some(isNotes),
  };
}

interface Invites {
  pendingPhone: string | null;
  invitedPhones: ReadonlySet<string>;
}

/** Everybody whom the text finds: people and bots of the workspace, and who stands in the user's phone book. */
export function useNewChatChoice(teamId: string | null, text: string, invites: Invites) {
  const { t } = useI18n();
  const { pendingPhone, invitedPhones } = invites;
  const viewerId = normalizeWireId(useViewerUuid());
  const query = text.trim();
  const { data: directory, isLoading } = useTeamOverviewSelect(teamId, selectDirectory);
  const book = usePhoneBook(query !== "");
  const mayAddBot = useAddableBotsFilter();

  const groups = useMemo((): ChoiceGroup[] => {
    const known = new Map(directory?.people.map((person) => [person.id, person]));
    const people = findChoices(directory?.people ?? [], query).filter(({ id }) => id !== viewerId);
    const listedIds = new Set([viewerId, ...people.map(({ id }) => id)]);
    const { withAccount, withoutAccount } = searchPhoneBook(
      book.entries,
      query,
      ({ phone, user }) => invitedPhones.has(phone) || (user !== null && listedIds.has(user.id)),
    );
    const toPerson = (entry: PhoneBookEntry): Choice[] => {
      // Two numbers may lead to one person.
      if (!entry.user || listedIds.has(entry.user.id)) return [];
      const { id, avatarUrl } = entry.user;
      listedIds.add(id);
      const note = phoneBookHint(entry);
      return [{ ...known.get(id), kind: "user", id, avatarUrl, name: phoneBookName(entry), note }];
    };
    const toContact = (entry: PhoneBookEntry): Choice => ({
      kind: "contact",
      id: entry.phone,
      name: phoneBookName(entry),
      avatarUrl: null,
      note: entry.phone === pendingPhone ? t("Создаём…") : t("Пригласить и написать"),
    });
    return [
      { key: "people", icon: UsersRound, heading: t("Участники"), items: people },
      {
        key: "bots",
        icon: Bot,
        heading: t("Приложения"),
        items: findChoices(directory?.bots.filter(({ id }) => mayAddBot(id)) ?? [], query).map((bot) => ({
          ...bot,
          note: t("Бот"),
        })),
      },
      {
        key: "book",
        icon: BookUser,
        heading: t("Из телефонной книги"),
        items: withAccount.flatMap(toPerson),
      },
      {
        key: "contacts",
        icon: UserPlus,
        heading: t("Ещё не в Quillo"),
        items: withoutAccount.map(toContact),
      },
    ];
  }, [directory, book.entries, query, viewerId, invitedPhones, pendingPhone, mayAddBot, t]);

  return {
    groups,
    isLoading: isLoading || book.isLoading,
    isBookCut: book.hasMore && query !== "",
    hasOptionalTitles: directory?.hasOptionalTitles ?? false,
    hasNotes: directory?.hasNotes ?? true,
  };
}
