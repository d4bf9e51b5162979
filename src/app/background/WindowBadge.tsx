import { usePersonalUnreadTotal } from "@/entities/personal-chats/queries";
import { useTeamUnreadTotal } from "@/entities/team-overview/unreadTotals";
import { getApiTarget } from "@/shared/config/apiBase";
import { useTeamUnreadCount } from "@/widgets/rail/useTeamUnreadCount";
import { useUnreadBadge } from "./useUnreadBadge";

export function WindowBadge({ teamId }: { teamId: string | null }): null {
  useUnreadBadge(useUnreadBadgeTotal(teamId));
  return null;
}

/** Where workspaces are apart from each other, the window counts as the rail does for this one and the viewer. */
function useUnreadBadgeTotal(teamId: string | null): number {
  const isFixed = getApiTarget().kind === "fixed";
  const total = useTeamUnreadTotal(isFixed ? teamId : null);
  const count = useTeamUnreadCount(isFixed ? null : teamId);
  const personal = usePersonalUnreadTotal();
  return isFixed ? total : count + personal;
}
