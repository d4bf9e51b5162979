import type { QueryClient } from "@tanstack/react-query";
import { createChat } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { typeIntoNewChat } from "@/shared/lib/hotkeys/strayTyping";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { chatPath } from "@/shared/lib/routes/paths";

/** Makes a chat and opens it. */
export async function createTeamChat(
  client: QueryClient,
  teamId: string,
  body: Parameters<typeof createChat>[1],
): Promise<void> {
  const create = async () => {
    const chat = await createChat(teamId, body);
    // The event that tells of it may get lost.
    personalChatsCache.insertChat(client, teamId, chat);
    teamOverviewCache.invalidate(client, { teamId }, { throttle: "short" });
    return chatPath(teamId, chat.id);
  };
  navigateViaShell(await typeIntoNewChat(create()));
}
