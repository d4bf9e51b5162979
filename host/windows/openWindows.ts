import { BrowserWindow } from "electron";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../../src/shared/lib/desktop/contract.ts";
import { isIncomingCallUrl } from "./incomingPanel.ts";

export function livingWindows(): BrowserWindow[] {
  return BrowserWindow.getAllWindows().filter(
    (window) => !window.isDestroyed() && !window.webContents.isDestroyed(),
  );
}

export function sendToAllWindows(channel: string, ...values: unknown[]): void {
  for (const { webContents } of livingWindows()) webContents.send(channel, ...values);
}

/** Never the panel: it rings, it holds no call. */
export function findCallWindow(): BrowserWindow | null {
  const isCall = (url: string) => url.includes("/call.html") && !isIncomingCallUrl(url);
  return livingWindows().find((window) => isCall(window.webContents.getURL())) ?? null;
}

/** Where what has such a window can be shown too. */
const DETACHED_PATHS: Record<DetachedWindowKind, string[]> = {
  stream: ["/teams/", "/streams/"],
  chat: ["/chats/"],
  thread: ["/chats/", "/threads/"],
  app: ["/installed-apps/"],
  bridge: ["/bridges/"],
  // Agents run in no other window.
  agent: [],
};

const names = new WeakMap<BrowserWindow, string>();
/** The name that the page has opened it under. It stays, wherever the window goes. */
export const rememberWindowName = (window: BrowserWindow, name: string) => void names.set(window, name);

/** A chat in a window of its own. One that was opened before the page has loaded is known by its address only. */
export function findDetachedWindow(
  windows: readonly BrowserWindow[],
  kind: unknown,
  id: string,
): BrowserWindow | null {
  const known = DETACHED_WINDOW_KINDS.find((one) => one === kind);
  if (!known) return null;
  const showsIt = (window: BrowserWindow) => {
    const { pathname } = new URL(window.webContents.getURL() || "about:blank");
    return DETACHED_PATHS[known].some((start) => `${pathname}/`.endsWith(`${start}${id}/`));
  };
  const named = windows.find((window) => names.get(window) === `qlo-${known}-${id}`);
  return named ?? windows.find(showsIt) ?? null;
}
