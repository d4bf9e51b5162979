/*
 * Lets pages raise or put away windows by sending messages to the main process. Each message is
 * resolved to a window among those open at that moment, then either brought forward or minimised
 * in favour of the main window. Ids come from pages as unknown values and are checked before any
 * search.
 */
import { BrowserWindow, ipcMain, type WebContents } from "electron";
import { DESKTOP_CHANNELS as CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { host } from "../state.ts";
import { bringForward, revealMainWindow } from "./mainWindow.ts";
import { findCallWindow, findDetachedWindow, livingWindows } from "./openWindows.ts";

/** Pages can't bring windows of the system forward themselves. */
export function listenCallWindowFocus(): void {
  ipcMain.on(CHANNELS.focusMainWindow, revealMainWindow);
  ipcMain.on(CHANNELS.focusCallWindow, () => raise(findCallWindow()));
  ipcMain.on(CHANNELS.minimizeCallWindow, () => leaveForMainWindow(findCallWindow()));

  const focus = (kind: unknown, id: unknown) => {
    if (isDetachedId(id)) raise(findDetachedWindow(otherWindows(), kind, id));
  };
  const minimize = (sender: WebContents, kind: unknown, id: unknown) => {
    // A malformed id ends the request here, so the main window isn't revealed either.
    if (!isDetachedId(id)) return;
    // The sender's page may show a chat that has another window of its own.
    const own = otherWindows().find((window) => window === BrowserWindow.fromWebContents(sender));
    leaveForMainWindow(own ?? findDetachedWindow(otherWindows(), kind, id));
  };
  ipcMain.on(CHANNELS.focusDetachedWindow, (_event, kind, id) => focus(kind, id));
  ipcMain.on(CHANNELS.focusStreamWindow, (_event, id) => focus("stream", id));
  ipcMain.on(CHANNELS.minimizeDetachedWindow, ({ sender }, kind, id) => minimize(sender, kind, id));
  ipcMain.on(CHANNELS.minimizeStreamWindow, ({ sender }, id) => minimize(sender, "stream", id));
}

/**
 * Letters, digits, "_" and "-" pass, as in "12". An empty text, "a/b" or the number 12 doesn't.
 */
const isDetachedId = (id: unknown): id is string => typeof id === "string" && /^[\w-]+$/.test(id);
/**
 * Without this filter a request from the main window would find that window as its own and
 * minimise it.
 */
const otherWindows = () => livingWindows().filter((window) => window !== host.mainWindow);

function raise(window: BrowserWindow | null): void {
  if (window) bringForward(window);
}

/**
 * The main window comes forward even when there is nothing to minimise.
 */
function leaveForMainWindow(window: BrowserWindow | null): void {
  if (window && !window.isMinimized()) window.minimize();
  revealMainWindow();
}
