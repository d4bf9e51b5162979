import type { QueryClient } from "@tanstack/react-query";
import { createChat } from "@/entities/chats/api";
import { teamChatsCache } from "@/entities/chats/cache";
import { conversationKey } from "@/entities/conversations/key";
import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { typeIntoNewChat } from "@/shared/lib/hotkeys/strayTyping";
import { findNew, makeOnce } from "@/shared/lib/http/makeOnce";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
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
    const make = async () => {
      const chat = await createChat(teamId, body);
      // The event that tells of it may get lost.
      teamChatsCache.insertChat(client, teamId, chat);
      return chat;
    };
    const isGroup = body.type === "GROUP_CHAT";
    // With one person there is one chat, however often it is made.
    const { id } = await makeOnce<{ id: string }>(
      make,
      isGroup ? findGroup(client, teamId, body.title) : make,
    );
    teamOverviewCache.refetchSoon(client, { teamId });
    if (isGroup) emitOnboardingEvent(teamId, "chat_created", { chatId: id });
    if (quote) putIntoComposer(conversationKey(teamId, id), { text: quote });
    return chatPath(id);
  };
  const path = await typeIntoNewChat(create());
  if (chosenPath() === askedAt) navigateViaShell(path, teamId);
}

/** Without a title of its own the group bears the names of its people. */
function findGroup(client: QueryClient, teamId: string, title?: string) {
  const overview = readQueryData<TeamOverviewSnapshot>(client, teamOverviewCache.keys.snapshot({ teamId }));
  return findNew(
    overview?.chats ?? [],
    async () => (await fetchTeamOverview(teamId)).chats,
    ({ type, name, customTitle }) => type === "GROUP_CHAT" && (title ? name === title : !customTitle),
  );
}
