import { useEffect } from "react";
import { Navigate, useLocation } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { legacyTeamPathRedirect } from "@/shared/lib/routes/legacyPaths";

/** Older addresses that name the workspace, which is the active one from then on. */
export default function LegacyWorkspaceRedirect() {
  const { pathname, search, hash } = useLocation();
  const [, , teamId, ...rest] = pathname.split("/");
  useEffect(() => {
    const { list, setActiveWorkspaceId } = useTeamsStore.getState();
    if (teamId && list.some(({ id }) => id === teamId)) setActiveWorkspaceId(teamId);
  }, [teamId]);
  return <Navigate replace to={legacyTeamPathRedirect(rest.join("/")) + search + hash} />;
}
