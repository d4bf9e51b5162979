import { Bot, UsersRound } from "lucide-react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { overviewHasChatPeers } from "@/entities/team-overview/selectors";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { type Choice, type ChoiceGroup, findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";

const byName = (a: Choice, b: Choice) => a.name.localeCompare(b.name, "ru", { sensitivity: "base" });

const selectDirectory = (snapshot: TeamOverviewSnapshot) => ({
  people: snapshot.users
    .map(({ id, name, avatarUrl = null }): Choice => ({ kind: "user", id, name, avatarUrl }))
    .sort(byName),
  agents: snapshot.agents
    .map(({ id, name, description }): Choice => {
      const note = description?.trim();
      return { kind: "agent", id, name, avatarUrl: null, ...(note && { note, keywords: [note] }) };
    })
    .sort(byName),
  hasOptionalTitles: overviewHasChatPeers(snapshot),
});

/** The colleagues and agents of a workspace whom the text finds. */
export function useTeamGroupChoice(teamId: string, text: string) {
  const { t } = useI18n();
  const viewerId = useViewerIn(teamId);
  const { data, isLoading } = useTeamOverviewSelect(teamId, selectDirectory);
  const colleagues = data?.people.filter(({ id }) => id !== viewerId) ?? [];
  const groups: ChoiceGroup[] = [
    { key: "people", icon: UsersRound, heading: t("Участники"), items: findChoices(colleagues, text) },
    { key: "agents", icon: Bot, heading: t("Агенты"), items: findChoices(data?.agents ?? [], text) },
  ];
  return { groups, isLoading, hasOptionalTitles: data?.hasOptionalTitles ?? false };
}
