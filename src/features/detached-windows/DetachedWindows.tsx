import { useEffect, useEffectEvent } from "react";
import { useLocation, useNavigate } from "react-router";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import {
  announceDetachedWindowAlive,
  listenDetachedWindows,
  onDetachedWindowReturn,
} from "@/shared/lib/detachedWindow/detachedWindow";
import { leavesDetachedWindow, useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { surfacePath, type WindowSurface } from "./openers";

/** Keeps the main window and those of single chats in touch. */
export default function DetachedWindows(): null {
  useDetachedWindowPresence();
  useDetachedWindowReturns();
  useCloseWithSurface();
  return null;
}

function useDetachedWindowPresence(): void {
  const isAlone = useIsDetachedWindow();
  useEffect(() => (isAlone ? announceDetachedWindowAlive() : listenDetachedWindows()), [isAlone]);
}

function useDetachedWindowReturns(): void {
  const navigate = useNavigate();
  const showReturned = useEffectEvent(({ teamId, ...surface }: WindowSurface & { teamId?: string }) => {
    markViewTransitionNavigation();
    void navigate(surfacePath(surface), { viewTransition: true, state: teamId && inWorkspace(teamId) });
  });
  const isAlone = useIsDetachedWindow();
  useEffect(() => (isAlone ? undefined : onDetachedWindowReturn(showReturned)), [isAlone]);
}

/** A chat that was left or deleted leaves nothing to show in its window. */
function useCloseWithSurface(): void {
  const { pathname } = useLocation();
  useEffect(() => {
    if (leavesDetachedWindow(pathname)) window.close();
  }, [pathname]);
}
