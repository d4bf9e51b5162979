import { BrowserWindow, type Rectangle, screen, shell } from "electron";
import { ASSETS_DIR, IS_MAC, IS_WINDOWS, ORIGIN, START_SCRIPT, userFile } from "../place.ts";
import { host } from "../state.ts";
import { attachContextMenu } from "./contextMenu.ts";
import { externalAddress } from "./ownLinks.ts";
import { createWindowStateStore, resolveMainWindowState, trackMainWindowState } from "./windowState.ts";

/** For every window that shows the client. */
export const PAGE_WINDOW = {
  backgroundColor: "#191a1e",
  webPreferences: {
    preload: START_SCRIPT,
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
  },
};

const LOGGED_EVENTS = ["show", "hide", "focus", "blur", "minimize", "restore"] as const;

export function createMainWindow(): BrowserWindow {
  const store = createWindowStateStore(userFile("window-state.json"));
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
  const { maximized, ...place } = resolveMainWindowState(store.get(), workAreas);
  const window = new BrowserWindow({
    ...PAGE_WINDOW,
    ...place,
    minWidth: 380,
    minHeight: 520,
    show: false,
    autoHideMenuBar: IS_WINDOWS,
    ...(!IS_MAC && { icon: `${ASSETS_DIR}/icon.png` }),
  });
  host.mainWindow = window;
  lockMenuBarHidden(window);
  trackMainWindowState(window, store);

  const staysHidden = host.startHidden;
  host.startHidden = false;
  window.once("ready-to-show", () => {
    if (staysHidden) return host.log("window", "start-hidden");
    if (maximized) window.maximize();
    window.show();
  });
  // Maximising shows a window.
  if (staysHidden && maximized) window.once("show", () => window.maximize());
  const emitter: NodeJS.EventEmitter = window;
  for (const name of LOGGED_EVENTS) emitter.on(name, () => host.log("window", name));

  window.on("close", (event) => {
    if (host.isQuitting) return;
    event.preventDefault();
    // The page goes on hearing messages and calls.
    if (IS_MAC) window.hide();
    else window.minimize();
  });
  window.on("closed", () => {
    host.mainWindow = null;
  });
  attachContextMenu(window.webContents, openExternalIfSafe);
  // Nobody sees from outside that a hidden window's page is gone, and with it the calls and messages.
  window.webContents.on("render-process-gone", (_event, { reason }) => {
    host.log("window", "page-gone", { reason });
    setTimeout(() => !window.isDestroyed() && window.webContents.reload(), 1000);
  });
  loadPage(window, `${ORIGIN}/`);
  return window;
}

/** Alt would show it. */
export function lockMenuBarHidden(window: BrowserWindow): void {
  if (!IS_WINDOWS || window.isDestroyed()) return;
  window.setAutoHideMenuBar(false);
  window.setMenuBarVisibility(false);
}

/** The one way to bring the main window forward. */
export function revealMainWindow(): void {
  if (host.startupPending) {
    host.revealPending = true;
    return;
  }
  if (host.launchGate?.reveal()) return;
  if (host.mainWindow) bringForward(host.mainWindow);
  else createMainWindow();
}

export function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!window.isVisible()) window.show();
  window.focus();
}

export function navigateMainWindow(url: string): void {
  if (!host.mainWindow) createMainWindow();
  // The navigation that asked for it has to end first.
  setImmediate(() => {
    if (!host.mainWindow) return;
    loadPage(host.mainWindow, url);
    revealMainWindow();
  });
}

function loadPage(window: BrowserWindow, url: string): void {
  if (window.isDestroyed()) return;
  // A later load breaks off this one, which is no fault.
  window.loadURL(url).catch((error) => host.log("window", "load failed", { reason: String(error) }));
}

/** Of the display with the main window, wherever that hides. */
export function mainWindowWorkArea(): Rectangle {
  const window = host.mainWindow;
  const display = window ? screen.getDisplayMatching(window.getBounds()) : screen.getPrimaryDisplay();
  return display.workArea;
}

export function openExternalIfSafe(rawUrl: string): void {
  const address = externalAddress(rawUrl);
  if (address) shell.openExternal(address).catch(() => {});
}
