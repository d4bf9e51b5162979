import { useCallback } from "react";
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
      if (thread) return thread.state?.[counter] ?? null;
      return overview.chats.some(({ state }) => state?.[counter] !== undefined) ? 0 : null;
    },
    [threadId, counter],
  );
  return useTeamOverviewSelect(teamId, select).data ?? null;
}
