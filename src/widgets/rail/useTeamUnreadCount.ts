import { useQuery } from "@tanstack/react-query";
import { fetchTeamChats } from "@/entities/chats/api";
import { teamChatsCache } from "@/entities/chats/cache";
import type { ChatsPage } from "@/entities/chats/records";
import { useConversationRows } from "@/entities/conversations/rows";
import { useTeamStreamsUnread } from "@/entities/team-overview/unreadTotals";

/** Everything unread in a workspace, as the square of the workspace shows it. */
export function useTeamUnreadCount(teamId: string | null): number {
  return useTeamStreamsUnread(teamId) + useTeamChatUnreadTotal(teamId);
}

function useTeamChatUnreadTotal(teamId: string | null): number {
  const { data } = useQuery<ChatsPage>({
    queryKey: teamChatsCache.keys.list(teamId ?? ""),
    queryFn: ({ signal }) => fetchTeamChats(teamId ?? "", {}, signal),
    enabled: teamId !== null,
  });
  const rowOf = useConversationRows(teamId);
  if (!data) return 0;
  const { threads, totalUnreadMessagesCount: total } = data;
  const listed = threads.reduce((sum, { unreadCount = 0 }) => sum + unreadCount, 0);
  // The page may not hold all of them, and only its chats are heard of.
  const others = Math.max(0, (total ?? listed) - listed);
  return others + threads.reduce((sum, { id }) => sum + rowOf(id).unread, 0);
}
