import { useQuery } from "@tanstack/react-query";
import { getApiTarget } from "@/shared/config/apiBase";
import { listTeamFolders } from "./api";
import { type TeamFolders, teamFoldersCache } from "./cache";
import type { SidebarFolder } from "./records";

type TeamId = string | null | undefined;

/** Only services of the fixed kind keep folders. */
export const hasFolders = (teamId: TeamId): teamId is string =>
  Boolean(teamId) && getApiTarget().kind === "fixed";

export function useTeamFolders(teamId: TeamId): {
  data: SidebarFolder[] | undefined;
  isLoading: boolean;
  /** Nothing to show; folders loaded earlier stay usable. */
  isError: boolean;
  refetch: () => unknown;
} {
  const { data, isLoading, isError, refetch } = useQuery<TeamFolders>({
    queryKey: teamFoldersCache.keys.list(teamId),
    queryFn: async ({ signal }) => ({ folders: await listTeamFolders(teamId ?? "", signal) }),
    enabled: hasFolders(teamId),
  });
  return { data: data?.folders, isLoading, isError: isError && !data, refetch };
}

export function useFoldersAvailable(teamId: TeamId): boolean {
  const { isError } = useTeamFolders(teamId);
  return hasFolders(teamId) && !isError;
}
