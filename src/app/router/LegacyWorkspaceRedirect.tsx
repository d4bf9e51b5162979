import { Navigate, useLocation } from "react-router";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import { parseWorkspacePath } from "@/shared/lib/routes/legacyPaths";
import { homePath } from "@/shared/lib/routes/paths";

/** Addresses that name the workspace, which is the active one from then on. */
export default function LegacyWorkspaceRedirect() {
  const { pathname, search, hash } = useLocation();
  const { teamId, path } = parseWorkspacePath(pathname) ?? { teamId: "", path: homePath() };
  return <Navigate replace to={path + search + hash} state={inWorkspace(teamId)} />;
}
