import { app, ipcMain, powerMonitor, autoUpdater as systemUpdater } from "electron";
import { DESKTOP_CHANNELS as CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { userFile } from "../place.ts";
import { host } from "../state.ts";
import { createMainWindow } from "../windows/mainWindow.ts";
import { sendToAllWindows } from "../windows/openWindows.ts";
import { createUpdateSplash } from "./createUpdateSplash.ts";
import { LAUNCH_INSTALL_STALL_MS, startLaunchUpdate } from "./launchUpdate.ts";
import {
  createUpdateController,
  createUpdateStateLog,
  parseUpdateRequest,
  readyVersion,
  type UpdateClient,
} from "./updateController.ts";
import { createUpdateSettingsStore, shouldInstallAtLaunch } from "./updateSettings.ts";

/** Also looks for a new version whenever that is likely to have come. */
export async function startUpdates() {
  const { log } = host;
  const settings = createUpdateSettingsStore({ file: userFile("update-settings.json"), log });
  const currentVersion = app.getVersion();
  const { launchAttempt, auto } = settings.get();
  if (launchAttempt) {
    const { version } = launchAttempt;
    const isInstalled = version === currentVersion;
    log("update", isInstalled ? "launch install ok" : "launch install failed", { version });
    if (isInstalled) settings.update({ launchAttempt: null });
  }

  const logState = createUpdateStateLog(log);
  const updates = createUpdateController({
    client: await loadUpdateClient(),
    currentVersion,
    auto,
    log,
    onBeforeInstall: letWindowsClose,
    onState(state) {
      logState(state);
      host.tray?.update({ updateVersion: readyVersion(state) });
      sendToAllWindows(CHANNELS.updateState, state);
    },
  });
  ipcMain.handle(CHANNELS.update, (_event, payload) => {
    const request = parseUpdateRequest(payload);
    switch (request?.op) {
      case "check":
        return updates.check();
      case "download":
        return updates.download();
      case "install":
        return updates.install();
      case "set-auto":
        settings.update({ auto: request.enabled });
        return updates.setAuto(request.enabled);
      default:
        return updates.state;
    }
  });
  systemUpdater.on("before-quit-for-update", letWindowsClose);
  app.on("browser-window-focus", updates.checkSoon);
  powerMonitor.on("resume", updates.checkAfterWake);
  powerMonitor.on("unlock-screen", updates.checkAfterWake);
  updates.start();
  host.updates = updates;
  return { updates, settings };
}

/** Only a packaged build has a feed; elsewhere the module itself would fail. */
async function loadUpdateClient(): Promise<UpdateClient | null> {
  if (!app.isPackaged) return null;
  try {
    const { default: module } = await import("electron-updater");
    return module.autoUpdater as UpdateClient;
  } catch (error) {
    // An old version is better than none.
    host.log("update", "client not loaded", { reason: String(error) });
    return null;
  }
}

/** An installer that never ends the application must not leave it with a close button that closes. */
function letWindowsClose(): void {
  host.isQuitting = true;
  setTimeout(() => {
    host.isQuitting = false;
  }, LAUNCH_INSTALL_STALL_MS);
}

type Updates = Awaited<ReturnType<typeof startUpdates>>;

/** False: the version has failed to install before, so the main window opens as always. */
export function installAtLaunch(version: string, { updates, settings }: Updates): boolean {
  const { launchAttempt } = settings.get();
  if (!shouldInstallAtLaunch({ version, currentVersion: app.getVersion(), launchAttempt })) {
    host.log("update", "launch install skipped", { version });
    return false;
  }
  host.launchGate = startLaunchUpdate({
    version,
    hidden: host.startHidden,
    updates,
    createSplash: createUpdateSplash,
    log: host.log,
    onInstall({ version, relaunchHidden }) {
      const at = Date.now();
      settings.update({ launchAttempt: { version, at }, relaunchHiddenAt: relaunchHidden ? at : null });
    },
    openMain({ revealed, reason }) {
      // Without an install the next start is the user's own, and he wants to see it.
      if (settings.get().relaunchHiddenAt !== null) settings.update({ relaunchHiddenAt: null });
      if (reason === "install-stalled") host.isQuitting = false;
      if (host.isQuitting) return;
      host.startHidden = !revealed;
      createMainWindow();
    },
  });
  return true;
}
