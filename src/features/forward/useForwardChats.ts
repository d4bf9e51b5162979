import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { fetchTeamChats } from "@/entities/chats/api";
import { teamChatsCache } from "@/entities/chats/cache";
import { conversationKey } from "@/entities/conversations/key";
import { readConversation } from "@/entities/conversations/rows";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { type ForwardTarget, listForwardChats } from "./forwardTargets";

const selectChats = ({ chats }: TeamOverviewSnapshot) => ({ chats });

export function useForwardChats(teamId: string): { chats: ForwardTarget[]; isLoading: boolean } {
  const overview = useTeamOverviewSelect(teamId, selectChats);
  const listed = useQuery({
    queryKey: teamChatsCache.keys.list(teamId),
    queryFn: ({ signal }) => fetchTeamChats(teamId, {}, signal),
    refetchOnWindowFocus: false,
  });
  const chats = useMemo(() => {
    // Not followed any further: no message moves the rows while one chooses.
    const activeAtOf = (id: string) => readConversation(conversationKey(teamId, id)).activeAt;
    return listForwardChats(overview.data, listed.data?.threads ?? [], activeAtOf);
  }, [teamId, overview.data, listed.data]);
  return { chats, isLoading: overview.isLoading || listed.isLoading };
}
