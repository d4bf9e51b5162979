import type { QueryClient } from "@tanstack/react-query";
import { createChat } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import type { Chat } from "@/entities/chats/records";
import { teamOverviewCache } from "@/entities/team-overview/cache";

/** Makes a chat, and shows it in the lists also when the event that tells of it gets lost. */
export async function createTeamChat(
  client: QueryClient,
  teamId: string,
  body: Parameters<typeof createChat>[1],
): Promise<Chat> {
  const chat = await createChat(teamId, body);
  personalChatsCache.insertChat(client, teamId, chat);
  teamOverviewCache.invalidate(client, { teamId }, { throttle: "short" });
  return chat;
}
