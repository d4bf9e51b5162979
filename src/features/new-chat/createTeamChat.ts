import type { QueryClient } from "@tanstack/react-query";
import { createChat } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import { useDirectChatRegistry } from "@/entities/chats/directChatRegistry";
import type { Chat } from "@/entities/chats/records";
import { teamOverviewCache } from "@/entities/team-overview/cache";

/** Makes a chat, and shows it in the lists also when the event that tells of it gets lost. */
export async function createTeamChat(
  client: QueryClient,
  teamId: string,
  body: Parameters<typeof createChat>[1],
): Promise<Chat> {
  const chat = await createChat(teamId, body);
  if (body.type === "PERSONAL_CHAT") {
    const { registerUserChat, registerAgentChat } = useDirectChatRegistry.getState();
    const [userId] = body.user_ids ?? [];
    const [agentId] = body.agent_ids ?? [];
    if (userId !== undefined) registerUserChat(teamId, userId, chat.id);
    if (agentId !== undefined) registerAgentChat(teamId, agentId, chat.id);
  }
  personalChatsCache.insertChat(client, teamId, chat);
  teamOverviewCache.invalidate(client, { teamId }, { throttle: "short" });
  return chat;
}
