import { draftsHeard, haveDraftsBeenHeard, overviewTold } from "@/entities/drafts/hearDrafts";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { draftsIn } from "@/entities/team-overview/draftsIn";
import { useTeamsStore } from "@/entities/teams/store";

const LIMIT_MS = 15_000;

/** Before a message that has waited: it takes along what its writer has begun on another device. Never fails. */
export async function hearDraftsFirst(teamId: string): Promise<void> {
  const isOpen = teamId === useTeamsStore.getState().activeWorkspaceId;
  // The personal space keeps no drafts.
  if (isOpen || !teamId || haveDraftsBeenHeard(teamId)) return draftsHeard(teamId);
  const askedAt = Date.now();
  const overview = await fetchTeamOverview(teamId, AbortSignal.timeout(LIMIT_MS)).catch(() => null);
  if (overview) overviewTold(teamId, askedAt, draftsIn(overview));
}
