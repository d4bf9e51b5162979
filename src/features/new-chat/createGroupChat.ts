import type { QueryClient } from "@tanstack/react-query";
import { digitalUserAddErrorText } from "@/entities/apps/digitalUserAddErrorText";
import { chatInviteErrorText } from "@/entities/chats/texts";
import type { Choice } from "@/features/choose-people/choices";
import { isAbortError } from "@/shared/lib/async/abort";
import { toldText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { createTeamChat } from "./createTeamChat";

export const MAX_GROUP_TITLE = 255;

/** Makes a group and opens it. Whether it is there: a failure has been told already. */
export async function createGroupChat(
  client: QueryClient,
  teamId: string,
  title: string,
  people: readonly Choice[],
  failure = "Не удалось создать чат",
): Promise<boolean> {
  const idsOf = (kind: Choice["kind"]) => people.filter((one) => one.kind === kind).map(({ id }) => id);
  const [userIds, botIds, agentIds] = [idsOf("user"), idsOf("bot"), idsOf("agent")];
  try {
    await createTeamChat(client, teamId, {
      type: "GROUP_CHAT",
      ...(title && { title }),
      ...(userIds.length > 0 && { user_ids: userIds }),
      ...(botIds.length > 0 && { digital_users: botIds.map((id) => ({ id, role: "USER" })) }),
      ...(agentIds.length > 0 && { agent_ids: agentIds }),
    });
    return true;
  } catch (error) {
    if (!isAbortError(error)) {
      const botNameOf = (botId: string) => people.find(({ id }) => id === botId)?.name;
      const fallback = toldText(error) ?? translate(failure);
      appToast.error(digitalUserAddErrorText(error, botNameOf) ?? chatInviteErrorText(error, fallback));
    }
    return false;
  }
}
