import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useTeamsStore } from "@/entities/teams/store";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { parseThreadRoute } from "@/shared/lib/routes/parsers";

/** From this width on the details have room beside the messages. */
export const WIDTH_WITH_DETAILS = 975;

/** Shows the chat over the app that asks for it, so that nobody has to leave the app. False where it has no room. */
export function openFloatingChat(path: string): boolean {
  const route = parseThreadRoute(path);
  const teamId = useTeamsStore.getState().activeWorkspaceId;
  const isOverApp = useOpenAppStore.getState().target !== null && matchMedia("(width >= 48rem)").matches;
  if (!route || !teamId || !isOverApp || (route.teamId ?? teamId) !== teamId) return false;
  const { size, setCurrentThread, setMode, restoreSidebarOpen } = useThreadSurfaceStore.getState();
  const { streamId, threadId } = route;
  restoreSidebarOpen(size.width >= WIDTH_WITH_DETAILS);
  setCurrentThread({ teamId, streamId, threadId, title: "" });
  setMode("widget");
  return true;
}

export function closeFloatingChat(): void {
  const { currentThread, setCurrentThread, setMode } = useThreadSurfaceStore.getState();
  if (!currentThread) return;
  setCurrentThread(null);
  setMode("drawer");
}
