import { type DataRouter, type RouterNavigateOptions, resolvePath, type To } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { workspaceOf } from "@/entities/teams/workspaceEntry";
import { coversDetachedWindow, leavesDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";

/** In a window of its own a chat or an app would be covered by what is opened from it, with no way back. */
export function keepOwnWindow(router: DataRouter): DataRouter {
  const { navigate } = router;
  router.navigate = async (to: To | number | null, options?: RouterNavigateOptions) => {
    if (typeof to === "number") return navigate(to);
    const { pathname, search, hash } = resolvePath(to ?? "", router.state.location.pathname);
    const isElsewhere = pathname !== router.state.location.pathname && coversDetachedWindow(pathname);
    // What takes the place of a page, like the sign-in page, belongs here; so does what ends the window.
    if (!isElsewhere || options?.replace || leavesDetachedWindow(pathname)) return navigate(to, options);
    const teamId = workspaceOf(options?.state) ?? useTeamsStore.getState().activeWorkspaceId;
    requestPathOpen(pathname + search + hash, teamId);
  };
  return router;
}
