import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { fetchTeamChats } from "@/entities/chats/api";
import { teamChatsCache } from "@/entities/chats/cache";
import type { ChatsPage } from "@/entities/chats/records";
import { errorRefetchInterval } from "@/shared/lib/session/queryPolicies";

/** A group chat where the service lists them apart from the overview. */
export interface SidebarRoom {
  id: string;
  title: string;
}

export function useTeamRooms(teamId: string | null | undefined) {
  const { data, isError, refetch } = useQuery<ChatsPage>({
    queryKey: teamChatsCache.keys.list(teamId || "no-team"),
    queryFn: ({ signal }) => fetchTeamChats(teamId ?? "", {}, signal),
    enabled: Boolean(teamId),
    refetchInterval: errorRefetchInterval,
  });
  const rooms: SidebarRoom[] = useMemo(
    () => data?.threads.filter(({ type }) => type === "GROUP_CHAT") ?? [],
    [data],
  );
  return { rooms, isError, refetch };
}
