import { useLocation, useNavigate } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import { homePath } from "@/shared/lib/routes/paths";

/** Leads to a page that every workspace has: its home, if no other is named. */
export function useSwitchWorkspace(): (teamId: string, path?: string) => void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const activeId = useActiveWorkspaceId();
  return (teamId, path = homePath()) =>
    void navigate(path, {
      state: inWorkspace(teamId),
      replace: teamId === activeId && path === pathname,
    });
}
