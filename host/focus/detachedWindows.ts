import type { BrowserWindow } from "electron";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../../src/shared/lib/desktop/contract.ts";

const DETACHED_PATHS: Record<DetachedWindowKind, string[]> = {
  stream: ["/teams/", "/streams/"],
  chat: ["/chats/"],
  thread: ["/chats/", "/threads/"],
  app: ["/installed-apps/"],
  bridge: ["/bridges/"],
};

const isDetachedKind = (kind: unknown): kind is DetachedWindowKind =>
  DETACHED_WINDOW_KINDS.some((known) => known === kind);
export const isDetachedId = (id: unknown): id is string => typeof id === "string" && /^[\w-]+$/.test(id);

const names = new WeakMap<BrowserWindow, string>();
/** The name that the page has opened it under. It stays, wherever the window goes. */
export const rememberWindowName = (window: BrowserWindow, name: string) => void names.set(window, name);

/** A chat in a window of its own. One that was opened before the page has loaded is known by its address only. */
export function findDetachedWindow(
  windows: readonly BrowserWindow[],
  kind: unknown,
  id: string,
): BrowserWindow | null {
  if (!isDetachedKind(kind)) return null;
  const showsIt = (window: BrowserWindow) => {
    const { pathname } = new URL(window.webContents.getURL() || "about:blank");
    return DETACHED_PATHS[kind].some((start) => `${pathname}/`.endsWith(`${start}${id}/`));
  };
  const named = windows.find((window) => names.get(window) === `qlo-${kind}-${id}`);
  return named ?? windows.find(showsIt) ?? null;
}
