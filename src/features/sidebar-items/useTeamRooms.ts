import { useMemo } from "react";
import { fetchTeamChats } from "@/entities/chats/api";
import { personalChatsCache } from "@/entities/chats/cache";
import type { Chat, ChatsPage } from "@/entities/chats/records";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { errorRefetchInterval } from "@/shared/lib/session/queryPolicies";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { messagePreviewLine, pickLatestPreviewMessage, toPreviewMessage } from "./messagePreview";

/** A group chat where the service lists them apart from the overview. */
export interface SidebarRoom {
  id: string;
  title: string;
  unreadCount: number;
  preview?: string;
  activityTs: number;
}

export function useTeamRooms(teamId: string | null | undefined) {
  const { data, isError, refetch } = useTypedQuery<ChatsPage>("personal-chats", {
    queryKey: personalChatsCache.keys.list(teamId || "no-team"),
    queryFn: ({ signal }) => fetchTeamChats(teamId ?? "", {}, signal),
    enabled: Boolean(teamId),
    refetchInterval: errorRefetchInterval,
  });
  const rooms = useMemo(
    () => data?.threads.filter(({ type }) => type === "GROUP_CHAT").map(toRoom) ?? [],
    [data],
  );
  return { rooms, isError, refetch };
}

function toRoom(chat: Chat): SidebarRoom {
  const { id, title, unreadCount = 0, lastMessage, users, agents } = chat;
  const shown = lastMessage && pickLatestPreviewMessage([toPreviewMessage(lastMessage)]);
  const nameOf = (people: Chat["users"], id: string) => people.find((person) => person.id === id)?.name;
  return withoutAbsent({
    id,
    title,
    unreadCount,
    preview:
      lastMessage && shown
        ? messagePreviewLine(shown, {
            withoutText: "",
            resolveName: (entityType, id) => {
              if (entityType === "user") return nameOf(users, id);
              return entityType === "agent" ? nameOf(agents, id) : null;
            },
          })
        : undefined,
    // A new chat has its place among the newest before anything is written there.
    activityTs: lastMessage?.createdAt ?? chat.createdAt,
  });
}
