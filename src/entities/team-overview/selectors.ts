import { translate } from "@/shared/lib/i18n/translate";
import type { TeamOverviewSnapshot } from "./records";

export const selectTeamUsers = ({ users }: TeamOverviewSnapshot) => users;
export const selectTeamAgents = ({ agents }: TeamOverviewSnapshot) => agents;

/** Whether the service tells who a chat is with, and lets chats have titles of their own. */
export const overviewHasChatPeers = ({ chats }: TeamOverviewSnapshot): boolean =>
  chats.some(({ peer, customTitle }) => peer !== undefined || customTitle !== undefined);

/** The person that an app speaks as. */
export interface TeamDigitalUser {
  id: string;
  name: string;
  appId: string;
  avatarUrl: string | null;
}

export function listTeamDigitalUsers({
  apps,
  digitalUsers,
}: Pick<TeamOverviewSnapshot, "apps" | "digitalUsers">): TeamDigitalUser[] {
  const found = new Map<string, TeamDigitalUser>();
  const unnamed = translate("Приложение");
  for (const { id: appId, name, avatarUrl = null, digitalUser: bot } of apps) {
    if (bot) found.set(bot.id, { id: bot.id, name: bot.name || name || unnamed, appId, avatarUrl });
  }
  for (const { id, name, appId = id } of digitalUsers) {
    if (!found.has(id)) found.set(id, { id, name: name || unnamed, appId, avatarUrl: null });
  }
  return [...found.values()];
}
