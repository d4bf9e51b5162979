import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { useNavigate } from "react-router";
import { useGuestStreamId, useStreamAccess } from "@/entities/streams/access";
import { GUEST_THREAD_PERMISSIONS, toThreadUiPermissions } from "@/entities/threads/permissions";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { ThreadPermissionsProvider } from "@/features/conversation/ThreadPermissionsProvider";
import { closeFloatingChat } from "@/features/detached-windows/floatingChat";
import { takesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { ThreadWidgetCollapsed } from "./ThreadWidgetCollapsed";
import { ThreadWidgetWindow } from "./ThreadWidgetWindow";

export interface FloatingThread {
  teamId: string;
  streamId: string;
  threadId: string;
}

const OPEN_LAYERS = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/** A chat of a stream in a window over the page, or folded into a pill. */
export function ThreadWindow({ teamId, streamId, threadId }: FloatingThread) {
  const navigate = useNavigate();
  const isCompact = useThreadSurfaceStore((surface) => surface.compact);
  const access = useStreamAccess(teamId, streamId);
  const isGuest = useGuestStreamId(teamId, threadId) === streamId;
  const permissions = useMemo(
    () => (isGuest ? GUEST_THREAD_PERMISSIONS : toThreadUiPermissions(access)),
    [isGuest, access],
  );

  const [focusedBefore] = useState(() => document.activeElement);
  const close = () => {
    closeFloatingChat();
    if (focusedBefore instanceof HTMLElement) focusedBefore.focus();
  };
  const closeByKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.defaultPrevented || takesText(event.target)) return;
    if (!document.querySelector(OPEN_LAYERS)) close();
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => closeByKey(event);
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, []);

  return (
    <ThreadPermissionsProvider permissions={permissions}>
      <ThreadDataProvider teamId={teamId} threadId={threadId} streamId={streamId}>
        {isCompact ? (
          <ThreadWidgetCollapsed onClose={close} />
        ) : (
          <ThreadWidgetWindow
            thread={{ teamId, streamId, threadId }}
            isAdmin={!isGuest && (access.isTeamAdmin || access.isStreamAdmin)}
            canManage={!isGuest}
            onClose={close}
            onPopIn={() => void navigate(streamChatPath(streamId, threadId))}
          />
        )}
      </ThreadDataProvider>
    </ThreadPermissionsProvider>
  );
}
