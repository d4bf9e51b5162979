import { useLayoutEffect, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { homePath } from "@/shared/lib/routes/paths";

/**
 * Leads to a page that every workspace has: its home, if no other is named. The open page goes first: addresses don't
 * name the workspace, so the page would show, and mark as read, whatever has the same id in the other one.
 */
export function useSwitchWorkspace(): (teamId: string, path?: string) => void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const [wanted, setWanted] = useState<{ teamId: string; path: string } | null>(null);
  useLayoutEffect(() => {
    if (wanted?.path !== pathname) return;
    useTeamsStore.getState().setActiveWorkspaceId(wanted.teamId);
    setWanted(null);
  }, [pathname, wanted]);
  return (teamId, path = homePath()) => {
    setWanted({ teamId, path });
    if (pathname !== path) void navigate(path);
  };
}
