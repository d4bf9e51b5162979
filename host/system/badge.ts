/*
 * Connects the badge controller to the dock, the main window, the tray and the log, reading `host`
 * at each call because its fields change.
 */
import { join } from "node:path";
import { app, nativeImage } from "electron";
import { ASSETS_DIR } from "../place.ts";
import { host } from "../state.ts";
import { createBadgeController } from "./badgeController.ts";

export const badge = createBadgeController({
  platform: process.platform,
  dock: app.dock,
  getWindow: () => host.mainWindow,
  loadOverlay: (file) => nativeImage.createFromPath(join(ASSETS_DIR, "badge", file)),
  onChange: (count) => host.tray?.update({ unread: count }),
  log: (...entry) => host.log(...entry),
});
