import type { ThreadSurfaceState } from "@/features/conversation/surfaceStore";
import type { ChatLayoutSize, ThreadSurface } from "@/features/conversation/threadSurface";

interface Place
  extends Pick<ThreadSurface, "surface" | "detailsInlineByContainer">,
    Pick<ChatLayoutSize, "isNarrow" | "isWide" | "isChatSidebarInline">,
    Pick<ThreadSurfaceState, "detailsPinned"> {
  /** The window is that of a phone. */
  isMobile: boolean;
}

/** The details can stand beside the messages here, without covering them. */
export function haveRoomBeside({
  detailsInlineByContainer,
  isWide,
  isChatSidebarInline,
  detailsPinned,
}: Omit<Place, "surface" | "isMobile" | "isNarrow">): boolean {
  return detailsInlineByContainer ? isWide : isChatSidebarInline || detailsPinned;
}

/** How the details of a conversation are shown; `column` and `none` are their own answer to whether they are open. */
export function detailsLayout(place: Place & { isOpen: boolean }): "column" | "sheet" | "overlay" | "none" {
  const { surface, detailsInlineByContainer, detailsPinned, isMobile, isNarrow, isOpen } = place;
  const isPinned = detailsPinned && !detailsInlineByContainer;
  if (surface === "chat" && (isPinned || (isOpen && haveRoomBeside(place)))) return "column";
  if (isMobile) return "sheet";
  if (!isPinned && (isNarrow || surface === "chat")) return "overlay";
  return isOpen ? "column" : "none";
}
