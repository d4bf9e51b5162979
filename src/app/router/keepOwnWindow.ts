import { type DataRouter, type RouterNavigateOptions, resolvePath, type To } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { workspaceOf } from "@/entities/teams/workspaceEntry";
import { leavesDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { leadToMainWindow } from "@/shared/lib/detachedWindow/leadToMainWindow";

/** Links and buttons in a window of its own lead to the main one, when they lead elsewhere. */
export function keepOwnWindow(router: DataRouter): DataRouter {
  const { navigate } = router;
  router.navigate = async (to: To | number | null, options?: RouterNavigateOptions) => {
    if (typeof to === "number") return navigate(to);
    const { pathname, search, hash } = resolvePath(to ?? "", router.state.location.pathname);
    const isSamePage = pathname === router.state.location.pathname;
    // What takes the place of a page, like the sign-in page, belongs here; so does what ends the window.
    if (isSamePage || options?.replace || leavesDetachedWindow(pathname)) return navigate(to, options);
    const teamId = workspaceOf(options?.state) ?? useTeamsStore.getState().activeWorkspaceId;
    if (!leadToMainWindow(pathname + search + hash, teamId)) return navigate(to, options);
  };
  return router;
}
