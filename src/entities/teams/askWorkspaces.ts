import { ApiError } from "@/shared/lib/http/ApiError";
import { useTeamsStore } from "./store";

/**
 * For keys that don't say to which workspace they belong. The one on the screen is asked first, then the viewer's
 * others, as long as nobody knows the key.
 */
export async function askWorkspaces<T>(
  ask: (teamId: string) => Promise<T>,
): Promise<{ teamId: string; answer: T }> {
  const { activeWorkspaceId, list } = useTeamsStore.getState();
  let notFound: unknown;
  for (const teamId of new Set([activeWorkspaceId ?? "", ...list.map(({ id }) => id)])) {
    try {
      return { teamId, answer: await ask(teamId) };
    } catch (error) {
      if (!(error instanceof ApiError) || error.status !== 404) throw error;
      notFound = error;
    }
  }
  throw notFound;
}
