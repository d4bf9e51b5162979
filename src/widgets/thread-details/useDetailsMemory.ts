import { useLayoutEffect, useState } from "react";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";

/**
 * Whether the details are open, as they were left in the last chat that was opened the same way. They open by
 * themselves only where they cover nothing.
 */
export function useDetailsMemory({
  context,
  threadId,
  hasRoom,
  isMobile,
}: {
  context: "focus" | "peek" | null;
  threadId: string;
  hasRoom: boolean;
  isMobile: boolean;
}): boolean {
  const isOpen = useThreadSurfaceStore((surface) => surface.sidebarOpen);
  const [isRestored, setRestored] = useState(false);

  useLayoutEffect(() => {
    const { setDetailsContext } = useThreadSurfaceStore.getState();
    setDetailsContext(context);
    return () => setDetailsContext(null);
  }, [context]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each chat begins anew
  useLayoutEffect(() => {
    const { detailsMemory, restoreSidebarOpen } = useThreadSurfaceStore.getState();
    if (isMobile) restoreSidebarOpen(false);
    else if (context) restoreSidebarOpen(detailsMemory[context] && hasRoom);
    setRestored(true);
  }, [context, threadId, hasRoom, isMobile]);

  return isOpen && isRestored;
}
