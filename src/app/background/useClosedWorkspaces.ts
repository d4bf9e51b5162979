import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { getApiTarget } from "@/shared/config/apiBase";
import { homePath, mePath } from "@/shared/lib/routes/paths";
import { subscribeTeamTokensRefreshed } from "@/shared/lib/session/tokenBus";

/** Leads out of a workspace that was deleted or that the viewer was taken out of: no token comes for it any more. */
export function useClosedWorkspaces(): void {
  const navigate = useNavigate();
  const compare = useEffectEvent(async (teamIds: readonly string[]) => {
    const { list, activeWorkspaceId, init } = useTeamsStore.getState();
    if (getApiTarget().kind === "fixed" || list.every(({ id }) => teamIds.includes(id))) return;
    // The store keeps its error; the next tokens bring another chance.
    await init(true).catch(() => {});
    // Its pages have no place in the next one.
    const next = useTeamsStore.getState().activeWorkspaceId;
    if (next !== activeWorkspaceId) void navigate(next ? homePath() : mePath(), { replace: true });
  });
  useEffect(() => subscribeTeamTokensRefreshed((teamIds) => void compare(teamIds)), []);
}
