import { useNavigate } from "react-router";
import { endSearch } from "@/features/search/searchPanelStore";
import { focusDetachedWindowIfOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { findThreadComposer } from "@/shared/lib/hotkeys/threadComposer";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { parseStreamLocation } from "@/shared/lib/routes/parsers";
import {
  bridgeDialogPath,
  bridgePath,
  chatPath,
  streamChatPath,
  streamPath,
} from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import type { SidebarItem } from "./items";

/** `subId` is a topic of a bridge or a chat of a stream. */
export type OpenSidebarItem = (item: SidebarItem, subId?: string) => void;

/** `afterOpen` runs after everything that was opened; a drawer closes itself by it. */
export function useOpenSidebarItem(
  teamId: string | null | undefined,
  afterOpen?: () => void,
): OpenSidebarItem {
  const navigate = useNavigate();
  return useStableCallback((item: SidebarItem, subId?: string) => {
    const path = sidebarItemPath(item, teamId, subId);
    if (path === null) return;
    const isInWindow = subId
      ? item.kind === "stream" && focusDetachedWindowIfOpen("thread", subId)
      : focusDetachedWindowIfOpen(windowKindOf(item), item.id);
    if (isInWindow) {
      afterOpen?.();
      return;
    }
    // While a view slides away, the router still names its path.
    const { pathname } = window.location;
    if (path === pathname) {
      // The page that was chosen before it may still be loading.
      if (chosenPath() !== path) void navigate(path, { replace: true });
      // What was found may lie over it.
      endSearch();
      // The item is open: whoever clicks on it wants to write there, and to go back in one step.
      findThreadComposer()?.focus();
    } else {
      // From one chat to the next nothing slides: only the conversation itself changes.
      const viewTransition = viewOf(path) !== viewOf(pathname);
      if (viewTransition) markViewTransitionNavigation();
      void navigate(path, { viewTransition });
    }
    afterOpen?.();
  });
}

export const windowKindOf = ({ kind }: SidebarItem) => (kind === "bridgeThread" ? "bridge" : kind);

export function sidebarItemPath(
  { kind, id, streamId, bridgeId, externalThreadId }: SidebarItem,
  teamId?: string | null,
  subId?: string,
): string | null {
  if (kind === "bridgeThread") {
    if (!bridgeId) return null;
    return externalThreadId ? bridgeDialogPath(bridgeId, externalThreadId) : bridgePath(bridgeId);
  }
  if (kind === "bridge") return subId ? bridgeDialogPath(id, subId) : bridgePath(id);
  if (!teamId) return null;
  if (kind === "thread" && streamId) return streamChatPath(streamId, id);
  if (kind === "stream") return subId ? streamChatPath(id, subId) : streamPath(id);
  return chatPath(id);
}

function viewOf(path: string): "chat" | "stream" | "board" {
  if (path.startsWith("/chats/")) return "chat";
  return parseStreamLocation(path) ? "stream" : "board";
}
