import type { DataRouter } from "react-router";
import { slideViews } from "@/shared/lib/routes/viewSlide";

/**
 * React Router's own view transitions draw their page over a navigation that came right after them, or freeze the
 * screen for seconds while they wait for a page that is past. These draw whatever is the newest when their turn comes.
 */
export function withOrderedTransitions(router: DataRouter): DataRouter {
  const { subscribe } = router;
  let isWaitingToDraw = false;
  router.subscribe = (draw) =>
    subscribe((state, { viewTransitionOpts, ...options }) => {
      if (isWaitingToDraw) return;
      if (!viewTransitionOpts || !document.startViewTransition) return draw(state, options);
      isWaitingToDraw = true;
      slideViews(() => {
        isWaitingToDraw = false;
        draw(router.state, { ...options, flushSync: true });
      });
    });
  return router;
}
