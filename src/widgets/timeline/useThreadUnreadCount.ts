import { useCallback } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { useConversationRow } from "@/entities/conversations/rows";
import { findThread } from "@/entities/team-overview/findThread";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";

/** How many unread mentions or reactions the service counts in a conversation; null where it doesn't count them. */
export function useThreadUnreadCount(
  teamId: string | null,
  threadId: string,
  counter: "mentions" | "reactions",
): number | null {
  const select = useCallback(
    (overview: TeamOverviewSnapshot) => {
      const thread = findThread(overview, threadId);
      return (thread ? [thread] : overview.chats).some(({ answered }) => answered[counter] !== undefined);
    },
    [threadId, counter],
  );
  const isCounted = useTeamOverviewSelect(teamId, select).data ?? false;
  const count = useConversationRow(conversationKey(teamId ?? "", threadId), (row) => row[counter]);
  return isCounted ? count : null;
}
