import { translate } from "@/shared/lib/i18n/translate";
import type { TeamOverviewSnapshot } from "./records";

export const selectTeamUsers = ({ users }: TeamOverviewSnapshot) => users;
export const selectTeamAgents = ({ agents }: TeamOverviewSnapshot) => agents;

/** Whether the service tells who a chat is with, and lets chats have titles of their own. */
export const overviewHasChatPeers = ({ chats }: TeamOverviewSnapshot): boolean =>
  chats.some(({ peer, custom_title }) => peer !== undefined || custom_title !== undefined);

/** The person that an app speaks as. */
export interface TeamDigitalUser {
  id: string;
  name: string;
  appId: string;
  avatarUrl: string | null;
}

export function listTeamDigitalUsers({
  apps,
  digital_users,
}: Pick<TeamOverviewSnapshot, "apps" | "digital_users">): TeamDigitalUser[] {
  const found = new Map<string, TeamDigitalUser>();
  const unnamed = translate("Приложение");
  for (const { id: appId, name, avatar_url, digital_user } of apps) {
    if (!digital_user) continue;
    const id = String(digital_user.id);
    found.set(id, {
      id,
      name: digital_user.name || name || unnamed,
      appId: String(appId),
      avatarUrl: avatar_url ?? null,
    });
  }
  for (const bot of digital_users) {
    const id = String(bot.id);
    if (found.has(id)) continue;
    found.set(id, { id, name: bot.name || unnamed, appId: String(bot.app_id ?? id), avatarUrl: null });
  }
  return [...found.values()];
}
