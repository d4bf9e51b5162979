import { fetchTeamChats } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import type { ChatsPage } from "@/entities/chats/records";
import { useTeamStreamsUnread } from "@/entities/team-overview/unreadTotals";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";

/** Everything unread in a workspace, as the square of the workspace shows it. */
export function useTeamUnreadCount(teamId: string | null): number {
  return useTeamStreamsUnread(teamId) + useTeamChatUnreadTotal(teamId);
}

function useTeamChatUnreadTotal(teamId: string | null): number {
  const { data: chats = 0 } = useTypedQuery<ChatsPage, Error, number>("personal-chats", {
    queryKey: personalChatsCache.keys.list(teamId ?? ""),
    queryFn: ({ signal }) => fetchTeamChats(teamId ?? "", {}, signal),
    enabled: teamId !== null,
    select: countUnread,
  });
  return chats;
}

const countUnread = ({ threads, totalUnreadMessagesCount }: ChatsPage) =>
  totalUnreadMessagesCount ?? threads.reduce((sum, { unreadCount = 0 }) => sum + unreadCount, 0);
