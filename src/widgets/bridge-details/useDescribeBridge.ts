import { getBridge, patchBridge } from "@/entities/bridges/api";
import { bridgeCache } from "@/entities/bridges/cache";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import { runInTurn } from "@/shared/lib/async/runInTurn";

interface Described {
  description: string;
}

/** `join` puts what was written together with what others have written meanwhile. Gives what stands there then. */
export const useDescribeBridge = (bridgeId: string, onError: (error: Error) => void) =>
  useTeamMutation({
    run: ({ client, teamId }, join: (newest: Described) => Described) =>
      runInTurn(`description of ${bridgeId}`, async () => {
        const newest = await getBridge(teamId, bridgeId);
        const description = join({ description: newest.description ?? "" }).description.trim();
        bridgeCache.setBridge(client, await patchBridge(teamId, bridgeId, { description }));
        return { description };
      }),
    onError,
  });
