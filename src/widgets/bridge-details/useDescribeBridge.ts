import { getBridge, patchBridge } from "@/entities/bridges/api";
import { bridgeCache } from "@/entities/bridges/cache";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import { saveOnline } from "@/shared/lib/http/saveOnline";
import type { ItemEdits } from "@/shared/lib/merge/useItemEdits";

/** Puts what was written together with what others have written meanwhile, as soon as there is a line. */
export const useDescribeBridge = (bridgeId: string, onError: (error: Error) => void) =>
  useTeamMutation({
    run: ({ client, teamId }, { join, settle }: ItemEdits<{ description: string }>) =>
      saveOnline(`description of ${bridgeId}`, async () => {
        const newest = await getBridge(teamId, bridgeId);
        const description = join({ description: newest.description ?? "" }).description.trim();
        bridgeCache.setBridge(client, await patchBridge(teamId, bridgeId, { description }));
        // The field may be gone by now.
        settle({ description });
      }),
    onError,
  });
