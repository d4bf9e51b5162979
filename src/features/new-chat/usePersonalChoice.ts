import { useIsFetching, useQueryClient } from "@tanstack/react-query";
import { UsersRound } from "lucide-react";
import { personalChatsCache } from "@/entities/personal-chats/cache";
import { usePersonalDirectory } from "@/entities/personal-chats/queries";
import { PERSONAL_SPACE } from "@/entities/personal-chats/threadKey";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { type ChoiceGroup, findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Everybody whom the viewer can write to and the text finds, whatever workspaces they share. */
export function usePersonalChoice(text: string) {
  const { t } = useI18n();
  const client = useQueryClient();
  const viewerId = useViewerIn(PERSONAL_SPACE);
  const { users, isLoading } = usePersonalDirectory();
  const isAsked = useIsFetching({ queryKey: personalChatsCache.keys.directory }) > 0;
  const known = new Set(
    personalChatsCache
      .readChats(client)
      .flatMap((chat) => (chat.type === "PERSONAL_CHAT" ? chat.users.map(({ id }) => id) : [])),
  );
  const people = users
    .filter(({ id }) => id !== viewerId)
    .map(({ id, name, avatarUrl }) => ({
      kind: "user" as const,
      id,
      name,
      avatarUrl,
      hasChat: known.has(id),
    }));
  const groups: ChoiceGroup[] = [
    { key: "people", icon: UsersRound, heading: t("Участники"), items: findChoices(people, text) },
  ];
  // Nobody may be what was true before one has joined a workspace.
  return { groups, isLoading: isLoading || (isAsked && people.length === 0) };
}
