import type { DataRouter } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { noteEntryWorkspace, workspaceOf } from "@/entities/teams/workspaceEntry";
import { offers } from "@/shared/config/contours";
import { toPageAddress } from "@/shared/lib/routes/pageAddress";

/**
 * Each entry of the browser's history belongs to a workspace, and Back leads into it. The page and its workspace change
 * in one drawing: in the other one the page would show, and mark as read, whatever has the same id there.
 */
export function withWorkspaces(router: DataRouter): DataRouter {
  const { subscribe, createHref } = router;
  // For a new tab, and for whoever copies it. A click in this one goes by the path.
  router.createHref = (to) => toPageAddress(createHref(to), useTeamsStore.getState().activeWorkspaceId);

  const note = () => {
    const { activeWorkspaceId } = useTeamsStore.getState();
    if (activeWorkspaceId && offers("workspaces")) noteEntryWorkspace(activeWorkspaceId);
  };
  useTeamsStore.subscribe(note);

  let shown = router.state.location;
  router.subscribe = (draw) =>
    subscribe((state, options) => {
      if (state.location === shown) return draw(state, options);
      shown = state.location;
      const { list, activeWorkspaceId, setActiveWorkspaceId } = useTeamsStore.getState();
      const next = workspaceOf(shown.state);
      const isElsewhere = next !== activeWorkspaceId && list.some(({ id }) => id === next);
      if (next && isElsewhere) setActiveWorkspaceId(next);
      else note();
      draw(state, isElsewhere ? { ...options, flushSync: true } : options);
    });
  return router;
}
