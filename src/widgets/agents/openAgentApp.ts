import type { Agent } from "@/entities/agents/records";
import { type AppWindowInput, appWindowId, useAppWindowsStore } from "./appWindowsStore";
import { focusAgentPip, openAgentPictureInPicture } from "./pictureInPicture";
import { focusAgentPopup, openAgentPopup } from "./popups";

/** Shows the page of an agent beside the chats: where it is already, else over the page. */
export function openAgentApp(teamId: string, { id: agentId, kindId, name }: Agent): void {
  const input: AppWindowInput = { teamId, kindId, agentId, name: name || kindId };
  const windowId = appWindowId(input);
  if (focusAgentPip(windowId) || focusAgentPopup(windowId)) return;
  const { windows, openWindow } = useAppWindowsStore.getState();
  // It was opened by a window that has gone since, so only the browser can find it by its name.
  const isElsewhere = windows.some(({ id, isDetached }) => id === windowId && isDetached);
  if (!isElsewhere || !openAgentPopup(input)) openWindow(input);
}

/** Puts it into a window of the browser, where it starts anew. False when the browser has blocked that. */
export async function detachAgentApp(input: AppWindowInput): Promise<boolean> {
  const { closeWindow, detachWindow } = useAppWindowsStore.getState();
  const isOpen = (await openAgentPictureInPicture(input, closeWindow)) || openAgentPopup(input);
  if (isOpen) detachWindow(input);
  return isOpen;
}
