import type { QueryClient } from "@tanstack/react-query";
import { createChat } from "@/entities/chats/api";
import { teamChatsCache } from "@/entities/chats/cache";
import { conversationKey } from "@/entities/conversations/key";
import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { isDirectChat } from "@/entities/team-overview/peers";
import { typeIntoNewChat } from "@/shared/lib/hotkeys/strayTyping";
import { chosenPath, navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { chatPath } from "@/shared/lib/routes/paths";

/** Makes a chat and opens it, unless the user has opened something else meanwhile. `quote`: for its field. */
export async function createTeamChat(
  client: QueryClient,
  teamId: string,
  body: Parameters<typeof createChat>[1],
  quote?: string,
): Promise<void> {
  const askedAt = chosenPath();
  const create = async () => {
    const chat = await createChat(teamId, body);
    // The event that tells of it may get lost.
    teamChatsCache.insertChat(client, teamId, chat);
    teamOverviewCache.refetchSoon(client, { teamId });
    if (!isDirectChat(chat)) emitOnboardingEvent(teamId, "chat_created", { chatId: chat.id });
    if (quote) putIntoComposer(conversationKey(teamId, chat.id), { text: quote });
    return chatPath(teamId, chat.id);
  };
  const path = await typeIntoNewChat(create());
  if (chosenPath() === askedAt) navigateViaShell(path);
}
