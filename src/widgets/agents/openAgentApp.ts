import type { Agent } from "@/entities/agents/records";
import { openDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindow";
import { focusDetachedWindowIfOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { agentWindowPath } from "@/shared/lib/routes/agentPaths";
import {
  APP_WINDOW_DEFAULT_SIZE,
  type AppWindowInput,
  agentWindowKey,
  appWindowId,
  useAppWindowsStore,
} from "./appWindowsStore";
import { focusAgentPip, openAgentPictureInPicture } from "./pictureInPicture";

/** Shows the page of an agent beside the chats: where it is already, else over the page. */
export function openAgentApp(teamId: string, { id: agentId, kindId, name }: Agent): void {
  const input: AppWindowInput = { teamId, kindId, agentId, name: name || kindId };
  if (focusAgentPip(appWindowId(input))) return;
  if (focusDetachedWindowIfOpen("agent", agentWindowKey(input))) return;
  useAppWindowsStore.getState().openWindow(input);
}

/** Puts it into a window of the browser, where it starts anew. False when the browser has blocked that. */
export async function detachAgentApp(input: AppWindowInput): Promise<boolean> {
  const { closeWindow, detachWindow } = useAppWindowsStore.getState();
  if (await openAgentPictureInPicture(input, closeWindow)) {
    detachWindow(input);
    return true;
  }
  const isOpen = openAgentPopup(input);
  if (isOpen) closeWindow(appWindowId(input));
  return isOpen;
}

const openAgentPopup = (input: AppWindowInput): boolean =>
  openDetachedWindow({
    kind: "agent",
    id: agentWindowKey(input),
    // The active workspace may be another one by then.
    url: `${agentWindowPath(input.agentId)}?team=${encodeURIComponent(input.teamId)}`,
    size: APP_WINDOW_DEFAULT_SIZE,
  });
