import { useLayoutEffect, useState } from "react";
import { useMatch, useNavigate } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { homePath } from "@/shared/lib/routes/paths";

/**
 * Leads to the home of a workspace. The open page goes first: addresses don't name the workspace, so the page would
 * show, and mark as read, whatever has the same id in the other one.
 */
export function useSwitchWorkspace(): (teamId: string) => void {
  const navigate = useNavigate();
  const isHome = useMatch(homePath()) !== null;
  const [wantedId, setWantedId] = useState<string | null>(null);
  useLayoutEffect(() => {
    if (!isHome || wantedId === null) return;
    useTeamsStore.getState().setActiveWorkspaceId(wantedId);
    setWantedId(null);
  }, [isHome, wantedId]);
  return (teamId) => {
    setWantedId(teamId);
    if (!isHome) void navigate(homePath());
  };
}
