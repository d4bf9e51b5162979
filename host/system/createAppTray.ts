import { join } from "node:path";
import { app, Menu, nativeImage, Tray } from "electron";
import { ASSETS_DIR, IS_MAC } from "../place.ts";
import { host } from "../state.ts";
import { readyVersion } from "../updates/updateController.ts";
import { revealMainWindow } from "../windows/mainWindow.ts";
import { badge } from "./badge.ts";
import { readOpenAtLogin, setOpenAtLogin } from "./loginItem.ts";
import { createTray } from "./tray.ts";

/** Without a tray the dock or the shortcut still leads to the application. */
export function createAppTray(): void {
  try {
    host.tray = createTray({
      platform: process.platform,
      icon: nativeImage.createFromPath(join(ASSETS_DIR, "tray", IS_MAC ? "trayTemplate.png" : "tray.png")),
      initial: {
        unread: badge.count,
        openAtLogin: readOpenAtLogin(),
        updateVersion: host.updates && readyVersion(host.updates.state),
      },
      Tray,
      Menu,
      onOpen() {
        host.log("tray", "open");
        revealMainWindow();
      },
      onToggleLogin: setOpenAtLogin,
      onInstallUpdate: () => host.updates?.install(),
      onQuit: quitFromTray,
    });
  } catch (error) {
    host.log("tray", "failed", { reason: String(error) });
  }
}

function quitFromTray(): void {
  host.log("tray", "quit");
  host.isQuitting = true;
  app.quit();
}
