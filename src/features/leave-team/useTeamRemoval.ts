import { useState } from "react";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { findRow } from "@/entities/team-overview/rows";
import type { TeamListEntry } from "@/entities/teams/records";
import { useTeamsStore } from "@/entities/teams/store";
import { findMember } from "@/entities/users/records";
import { translate } from "@/shared/lib/i18n/translate";
import { forgetUnsavedOf } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { appToast } from "@/shared/lib/toast";
import type { PersonId } from "@/shared/lib/wire/ids";

export interface TeamRemovalTarget {
  team: Pick<TeamListEntry, "id" | "name">;
  /** Whoever owns a workspace can't leave it. */
  mode: "leave" | "delete";
}

/** The workspaces that the viewer leaves or deletes here: he needs no other word of it. */
export const ownRemovals = new Set<string>();

useTeamsStore.subscribe(({ list }, before) => {
  // Whoever is back in one may lose it again.
  for (const { id } of list) if (!findRow(before.list, id)) ownRemovals.delete(id);
  for (const { id } of before.list) if (!findRow(list, id)) forgetUnsavedOf(id);
});

/** Asks the service what the viewer may do: his role may have changed since the workspace was loaded. */
export function useTeamRemoval(viewerId: PersonId | null) {
  const [pendingTeamId, setPendingTeamId] = useState<string | null>(null);
  const [removalTarget, setRemovalTarget] = useState<TeamRemovalTarget | null>(null);

  async function requestRemoval(team: TeamRemovalTarget["team"]): Promise<void> {
    if (!viewerId) return appToast.error(translate("Не удалось определить пользователя"));
    setPendingTeamId(team.id);
    try {
      const { users } = await fetchTeamOverview(team.id);
      const isOwner = findMember(users, viewerId)?.type === "OWNER";
      setRemovalTarget({ team, mode: isOwner ? "delete" : "leave" });
    } catch (error) {
      console.error("[team-removal] overview fetch failed", error);
      appToast.error(translate("Не удалось определить вашу роль в тиме"));
    } finally {
      setPendingTeamId(null);
    }
  }

  return { pendingTeamId, removalTarget, requestRemoval, closeDialog: () => setRemovalTarget(null) };
}
