import { useEffect } from "react";
import { createPortal } from "react-dom";
import { useLocation } from "react-router";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { closeFloatingChat } from "@/features/detached-windows/floatingChat";
import { useAppHotkey } from "@/shared/lib/hotkeys/useHotkey";
import { ThreadWindow } from "./ThreadWindow";

/** The chat that an app has asked for, over that app. It goes with the app. */
export function ThreadWindowHost() {
  const { pathname } = useLocation();
  const thread = useThreadSurfaceStore((surface) => surface.currentThread);
  const isShown = useThreadSurfaceStore((surface) => surface.mode === "widget");
  // biome-ignore lint/correctness/useExhaustiveDependencies: at the end of each page
  useEffect(() => closeFloatingChat, [pathname]);
  useAppHotkey(
    "thread.toggleSurface",
    () => useThreadSurfaceStore.getState().setMode(isShown ? "drawer" : "widget"),
    { enabled: thread !== null, inComposer: true },
  );
  if (!thread?.streamId || !isShown) return null;
  const { teamId, streamId, threadId } = thread;
  return createPortal(
    <ThreadWindow key={threadId} teamId={teamId} streamId={streamId} threadId={threadId} />,
    document.body,
  );
}
