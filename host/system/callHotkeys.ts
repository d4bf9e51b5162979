import { app, globalShortcut, ipcMain, type WebContents } from "electron";
import { DESKTOP_CHANNELS as CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { findCallWindow } from "../windows/openWindows.ts";
import { createCallHotkeysRegistrar } from "./callHotkeysRegistrar.ts";

const hotkeys = createCallHotkeysRegistrar({
  shortcuts: globalShortcut,
  platform: process.platform,
  onTrigger: (action) => findCallWindow()?.webContents.send(CHANNELS.callHotkey, action),
});

export function listenCallHotkeys(): void {
  ipcMain.handle(CHANNELS.setCallHotkeys, (_event, bindings) => hotkeys.setBindings(bindings));
  app.on("will-quit", hotkeys.dispose);
}

/** For every page: each may turn into the call's, or have been it. */
export function syncCallHotkeysActivity(contents: WebContents): void {
  // A window that closes is still in the list while it says so.
  const sync = () => setImmediate(() => hotkeys.setCallWindowActive(findCallWindow() !== null));
  contents.on("did-finish-load", sync);
  contents.on("destroyed", sync);
}
