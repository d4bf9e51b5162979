import { useTeamUnreadTotal } from "@/entities/team-overview/unreadTotals";
import { getApiTarget } from "@/shared/config/apiBase";
import { useTeamUnreadCount } from "@/widgets/rail/useTeamUnreadCount";
import { useUnreadBadge } from "./useUnreadBadge";

export function WindowBadge({ teamId }: { teamId: string | null }): null {
  useUnreadBadge(useUnreadBadgeTotal(teamId));
  return null;
}

/** Where workspaces are apart from each other, the window counts as their squares do. */
function useUnreadBadgeTotal(teamId: string | null): number {
  const isFixed = getApiTarget().kind === "fixed";
  const total = useTeamUnreadTotal(isFixed ? teamId : null);
  const count = useTeamUnreadCount(isFixed ? null : teamId);
  return isFixed ? total : count;
}
