import { useMemo } from "react";
import { fetchTeamChats } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import type { ChatsPage } from "@/entities/chats/records";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { errorRefetchInterval } from "@/shared/lib/session/queryPolicies";

/** A group chat where the service lists them apart from the overview. */
export interface SidebarRoom {
  id: string;
  title: string;
}

export function useTeamRooms(teamId: string | null | undefined) {
  const { data, isError, refetch } = useTypedQuery<ChatsPage>("personal-chats", {
    queryKey: personalChatsCache.keys.list(teamId || "no-team"),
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
