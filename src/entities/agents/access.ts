import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { isAdminOrOwner, type TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findMember } from "@/entities/users/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import type { AgentDetails } from "./records";

/** Whether the viewer may change it: an admin of the workspace, or one of those whom the agent names. */
export function useCanEditAgent(teamId: string, agent: AgentDetails | undefined): boolean {
  const viewer = useViewerStore((state) => state.viewer);
  const adminIds = agent?.adminIds;
  const select = useCallback(
    ({ users }: TeamOverviewSnapshot) => {
      const member = findMember(users, viewer?.uuid);
      return Boolean(member && adminIds && (isAdminOrOwner(member) || adminIds.includes(member.id)));
    },
    [viewer, adminIds],
  );
  return useTeamOverviewSelect(teamId, select).data ?? false;
}
