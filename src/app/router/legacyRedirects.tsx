import { useEffect } from "react";
import { Navigate, useLocation } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { legacyStreamPathRedirect, legacyTeamPathRedirect } from "@/shared/lib/routes/legacyPaths";

/** Older addresses below "/streams". */
export function LegacyStreamsPathRedirect() {
  const { pathname, search, hash, state } = useLocation();
  const target = legacyStreamPathRedirect(pathname) ?? "/";
  return <Navigate replace to={target + search + hash} state={state} />;
}

/** Older addresses that name the workspace, which is the active one from then on. */
export function LegacyWorkspacePathRedirect() {
  const { pathname, search, hash } = useLocation();
  const [, , teamId, ...rest] = pathname.split("/");
  useEffect(() => {
    const { list, setActiveWorkspaceId } = useTeamsStore.getState();
    if (teamId && list.some(({ id }) => id === teamId)) setActiveWorkspaceId(teamId);
  }, [teamId]);
  return <Navigate replace to={legacyTeamPathRedirect(rest.join("/")) + search + hash} />;
}
