import { usePersonalUnreadTotal } from "@/entities/personal-chats/queries";
import { useTeamUnreadTotal } from "@/entities/team-overview/unreadTotals";
import { offers } from "@/shared/config/contours";
import { useTeamUnreadCount } from "@/widgets/rail/useTeamUnreadCount";
import { useUnreadBadge } from "./useUnreadBadge";

export function WindowBadge({ teamId }: { teamId: string | null }): null {
  useUnreadBadge(useUnreadBadgeTotal(teamId));
  return null;
}

/** Where workspaces are apart from each other, the window counts as the rail does for this one and the viewer. */
function useUnreadBadgeTotal(teamId: string | null): number {
  const hasWorkspaces = offers("workspaces");
  const total = useTeamUnreadTotal(hasWorkspaces ? null : teamId);
  const count = useTeamUnreadCount(hasWorkspaces ? teamId : null);
  const personal = usePersonalUnreadTotal();
  return hasWorkspaces ? count + personal : total;
}
