import { Navigate, useLocation } from "react-router";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import { readPageAddress } from "@/shared/lib/routes/pageAddress";

/** Addresses that name the workspace, which is the active one from then on. */
export default function WorkspaceRedirect() {
  const { pathname, search, hash } = useLocation();
  const { path, teamId } = readPageAddress(pathname + search + hash);
  return <Navigate replace to={teamId ? path : "/"} state={teamId && inWorkspace(teamId)} />;
}
