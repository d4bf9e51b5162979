/*
 * Starts the browser as a side effect of being imported, and lets the application run against it
 * as if it were in Electron. Start-up opens the message server, launches Chromium, follows its
 * windows and then emits "ready" on `app`; what happens to windows later arrives through
 * `windowEvents` and is passed on as events of `app`. Notifications, trays and opened addresses
 * gather in `standIn`, which a journey reads and finally closes.
 */
import { EventEmitter } from "node:events";
import { mkdirSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { MenuItemConstructorOptions, NotificationConstructorOptions } from "electron";
import { BrowserWindow, followWindows, windowEvents } from "./browserWindow.ts";
import { type Chromium, launchChromium } from "./chromium.ts";
import { ipcMain, openMessages } from "./messages.ts";

/**
 * The part of Electron that the desktop application uses, over the system's Chromium. What has no counterpart there,
 * as trays and shortcuts, only keeps what it was told.
 */
export { BrowserWindow, ipcMain };

/**
 * Unset until the launch below is through, so `standIn.endpoint` and `standIn.close` can be used
 * only after that.
 */
let chromium: Chromium;
let closeMessages = () => {};
const userData = process.env.QLO_DESKTOP_DATA ?? mkdtempSync(join(tmpdir(), "quillo-desktop-"));

/** For journeys: what the user would see outside of the pages. */
export const standIn = {
  get endpoint() {
    return chromium.endpoint;
  },
  notifications: [] as Notification[],
  trays: [] as Tray[],
  /** Addresses that the system was asked to open. */
  opened: [] as string[],
  /** For how many seconds nobody has touched the computer: pages know of their own touches. */
  idleTime: 86_400,
  async close() {
    await chromium.close();
    closeMessages();
  },
};

class App extends EventEmitter {
  readonly isPackaged = false;
  readonly commandLine = { appendSwitch() {} };
  /**
   * The listener is added while `app` is being built, before anything can emit "ready". A
   * `whenReady` that is called late therefore still resolves.
   */
  #ready = new Promise<void>((resolve) => this.once("ready", () => resolve()));
  #opensAtLogin = false;

  whenReady = () => this.#ready;
  getVersion = () => "0.1.0";
  getAppPath = () => import.meta.dirname;
  getPath = (_name: "userData") => userData;
  requestSingleInstanceLock = () => true;
  setAppUserModelId() {}
  getLoginItemSettings = () => ({ openAtLogin: this.#opensAtLogin });
  setLoginItemSettings({ openAtLogin }: { openAtLogin: boolean }) {
    this.#opensAtLogin = openAtLogin;
  }
  /**
   * A window that is still listed after the loop holds "will-quit" back, so a listener that
   * refuses to close also stops the quitting.
   */
  quit() {
    this.emit("before-quit");
    for (const window of BrowserWindow.getAllWindows()) window.close();
    if (!BrowserWindow.getAllWindows().length) this.emit("will-quit");
  }
}
export const app = new App();

export class Notification extends EventEmitter {
  static isSupported = () => true;
  constructor(readonly options: NotificationConstructorOptions) {
    super();
  }
  show() {
    standIn.notifications.push(this);
    this.emit("show");
  }
  close() {
    // Puts a new array in place of the old one, so a list that was read earlier keeps the closed
    // notification.
    standIn.notifications = standIn.notifications.filter((shown) => shown !== this);
  }
}

export class Tray extends EventEmitter {
  tooltip = "";
  menu: MenuItemConstructorOptions[] = [];
  constructor() {
    super();
    standIn.trays.push(this);
  }
  setToolTip(text: string) {
    this.tooltip = text;
  }
  setContextMenu({ items }: { items: MenuItemConstructorOptions[] }) {
    this.menu = items;
  }
  /**
   * A destroyed tray stays in `standIn.trays`.
   */
  destroy() {}
}

export const Menu = {
  // The template is handed on as it came, so `Tray.setContextMenu` keeps the very items, with
  // their click handlers, for a journey to call.
  buildFromTemplate: (items: MenuItemConstructorOptions[]) => ({ items, popup() {} }),
};
export const shell = { openExternal: async (url: string) => void standIn.opened.push(url) };
export const clipboard = { writeText: async () => {} };
export const dialog = { showErrorBox: (title: string, text: string) => console.error(`${title}\n${text}`) };
export const nativeImage = { createFromPath: () => ({ setTemplateImage() {} }) };
export const nativeTheme = { shouldUseDarkColors: false };
export const systemPreferences = {};
export const desktopCapturer = { getSources: async () => [] };
export const globalShortcut = { register: () => true, unregister() {} };
export const powerMonitor = Object.assign(new EventEmitter(), {
  // Read anew at each call, so a journey can change `standIn.idleTime` while the application runs.
  getSystemIdleTime: () => standIn.idleTime,
});
export const autoUpdater = new EventEmitter();

const display = { workArea: { x: 0, y: 0, width: 1920, height: 1080 } };
export const screen = {
  getAllDisplays: () => [display],
  getPrimaryDisplay: () => display,
  getDisplayMatching: () => display,
};
// Chromium is started so that it asks nobody.
export const session = {
  defaultSession: {
    setPermissionRequestHandler() {},
    setPermissionCheckHandler() {},
    setDisplayMediaRequestHandler() {},
    webRequest: { onHeadersReceived() {} },
    clearStorageData: async () => {},
  },
};

// Electron passes an event first, so an empty object holds that place and listeners find the
// contents second.
windowEvents.on("page", (contents) => app.emit("web-contents-created", {}, contents));
windowEvents.on("focus", (window) => app.emit("browser-window-focus", {}, window));
windowEvents.on("none", () => app.emit("window-all-closed"));

// Put off until the importing code has had its turn to add listeners. The order matters: start
// scripts contain the address of the message server, so its port must be known before pages are
// followed, and "ready" comes last because the application may open windows at once.
setImmediate(async () => {
  mkdirSync(userData, { recursive: true });
  closeMessages = await openMessages();
  chromium = await launchChromium(join(userData, "chromium"));
  await followWindows(chromium);
  app.emit("ready");
});
