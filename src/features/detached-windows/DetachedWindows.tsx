import { useEffect, useEffectEvent } from "react";
import { useLocation, useNavigate } from "react-router";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import {
  announceDetachedWindowAlive,
  listenDetachedWindows,
  onDetachedWindowReturn,
} from "@/shared/lib/detachedWindow/detachedWindow";
import { isDetachedWindow, leavesDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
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
  useEffect(() => (isDetachedWindow() ? announceDetachedWindowAlive() : listenDetachedWindows()), []);
}

function useDetachedWindowReturns(): void {
  const navigate = useNavigate();
  const openInstallation = useOpenInstallation();
  const takeBack = useEffectEvent((surface: WindowSurface) => {
    if (surface.kind === "app") {
      void openInstallation(surface.id);
      return;
    }
    markViewTransitionNavigation();
    void navigate(surfacePath(surface), { viewTransition: true });
  });
  useEffect(() => (isDetachedWindow() ? undefined : onDetachedWindowReturn(takeBack)), []);
}

/** A chat that was left or deleted leaves nothing to show in its window. */
function useCloseWithSurface(): void {
  const { pathname } = useLocation();
  useEffect(() => {
    if (leavesDetachedWindow(pathname)) window.close();
  }, [pathname]);
}
