import type { EventEmitter } from "node:events";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

const shell = vi.hoisted(() => ({
  dir: "",
  version: "1.0.0",
  feed: null as EventEmitter | null,
  quitAndInstall: vi.fn(),
  /** What the user sees. */
  seen: [] as string[],
  splash: null as EventEmitter | null,
}));

vi.mock("electron", async () => {
  const { EventEmitter } = await import("node:events");
  const app = Object.assign(new EventEmitter(), {
    isPackaged: true,
    getVersion: () => shell.version,
    getPath: () => shell.dir,
    getAppPath: () => shell.dir,
  });
  return { app, autoUpdater: new EventEmitter(), powerMonitor: new EventEmitter(), ipcMain: { handle() {} } };
});
vi.mock("electron-updater", async () => {
  const { EventEmitter } = await import("node:events");
  const autoUpdater = Object.assign(new EventEmitter(), {
    checkForUpdates: async () => void autoUpdater.emit("update-available", { version: "2.0.0" }),
    quitAndInstall: shell.quitAndInstall,
  });
  shell.feed = autoUpdater;
  return { default: { autoUpdater } };
});
vi.mock("../windows/mainWindow.ts", () => ({ createMainWindow: () => shell.seen.push("main window") }));
vi.mock("../windows/openWindows.ts", () => ({ sendToAllWindows() {} }));
vi.mock("./createUpdateSplash.ts", async () => {
  const { EventEmitter } = await import("node:events");
  return {
    createUpdateSplash() {
      const splash = new EventEmitter();
      shell.splash = splash;
      shell.seen.push("splash");
      return {
        setProgress: (percent: number) => shell.seen.push(`${percent} %`),
        focus() {},
        setInstalling: () => shell.seen.push("installing"),
        close: () => splash.emit("closed"),
        onClosed: (handler: () => void) => splash.on("closed", handler),
      };
    },
  };
});

const settingsFile = () => join(shell.dir, "update-settings.json");
const readSettings = () => JSON.parse(readFileSync(settingsFile(), "utf8"));

beforeEach(() => {
  vi.useFakeTimers();
  shell.dir = mkdtempSync(join(tmpdir(), "updates-"));
  Object.assign(shell, { seen: [], version: "1.0.0" });
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(shell.dir, { recursive: true });
});

/** A start of the process, up to the window that it opens. */
async function launch({ hidden = false } = {}) {
  vi.resetModules();
  shell.feed?.removeAllListeners();
  const { host } = await import("../state.ts");
  const { startUpdates, installAtLaunch } = await import("./startUpdates.ts");
  const found = await startUpdates();
  host.startHidden = found.settings.consumeRelaunchHidden(Date.now()) || hidden;
  const version = await found.updates.checkAtLaunch(3000);
  const isInstalling = version !== null && installAtLaunch(version, found);
  return { host, isInstalling };
}

test("a version that failed to install isn't tried at every start", async () => {
  const { host, isInstalling } = await launch();
  expect(isInstalling).toBe(true);
  shell.feed?.emit("download-progress", { percent: 40 });
  shell.feed?.emit("update-downloaded", { version: "2.0.0" });
  expect(shell.quitAndInstall).toHaveBeenCalledExactlyOnceWith(false, true);
  expect(host.isQuitting).toBe(true);
  expect(host.launchGate?.reveal()).toBe(true);

  // The installer does nothing.
  vi.advanceTimersByTime(60_000);
  expect(shell.seen).toEqual(["splash", "0 %", "0 %", "40 %", "installing", "main window"]);
  expect([host.isQuitting, host.launchGate?.reveal()]).toEqual([false, false]);

  expect((await launch()).isInstalling).toBe(false);
  shell.version = "2.0.0";
  await launch();
  expect(readSettings().launchAttempt).toBeNull();
});

test("who opens the application during a hidden update sees it, and can go on without", async () => {
  const { host } = await launch({ hidden: true });
  expect(shell.seen).toEqual([]);
  host.launchGate?.reveal();
  shell.splash?.emit("closed");
  expect(shell.seen.at(-1)).toBe("main window");
  expect([host.startHidden, host.launchGate?.reveal()]).toEqual([false, false]);
});

test("a hidden update doesn't keep calls away for long", async () => {
  const { host } = await launch({ hidden: true });
  vi.advanceTimersByTime(3 * 60_000);
  expect(shell.seen).toEqual(["main window"]);
  expect(host.startHidden).toBe(true);
});

test("after a hidden install the application comes back hidden, but not when the install came to nothing", async () => {
  await launch({ hidden: true });
  shell.feed?.emit("update-downloaded", { version: "2.0.0" });
  expect(shell.quitAndInstall).toHaveBeenLastCalledWith(true, true);
  expect(readSettings().relaunchHiddenAt).toBe(Date.now());
  const written = readFileSync(settingsFile());
  vi.advanceTimersByTime(60_000);
  expect(readSettings().relaunchHiddenAt).toBeNull();

  shell.version = "2.0.0";
  for (const [minutes, isHidden] of [
    [9, true],
    [11, false],
  ] as const) {
    writeFileSync(settingsFile(), written);
    vi.setSystemTime(JSON.parse(String(written)).relaunchHiddenAt + minutes * 60_000);
    expect((await launch()).host.startHidden).toBe(isHidden);
  }
});

test("a damaged setting costs only itself", async () => {
  const launchAttempt = { version: "2.0.0", at: 5 };
  writeFileSync(settingsFile(), JSON.stringify({ auto: "yes", launchAttempt, relaunchHiddenAt: "5" }));
  expect((await launch()).isInstalling).toBe(false);
});
