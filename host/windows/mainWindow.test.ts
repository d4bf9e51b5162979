/*
 * Runs the main window's life against a fake Electron: first showing, closing, hidden start, crash
 * and search for detached windows. Fake windows register themselves in a shared list and note each
 * call in order, so a test compares plain words such as "maximize show". The host state is one
 * object for all tests and is put back before each of them.
 */
import type { EventEmitter } from "node:events";
import type { BrowserWindow, WebContents } from "electron";
import { beforeEach, expect, test, vi } from "vitest";

interface FakeWindow extends EventEmitter {
  done: string[];
  webContents: EventEmitter;
}
const shell = vi.hoisted(() => ({ windows: [] as FakeWindow[] }));

vi.mock("electron", async () => {
  const { EventEmitter } = await import("node:events");
  class BrowserWindow extends EventEmitter {
    done: string[] = [];
    isShown = false;
    isAway = false;
    /**
     * The arrow function writes to the window's own list, so a reload of the page shows up among
     * the window's calls.
     */
    webContents = Object.assign(new EventEmitter(), { reload: () => this.done.push("reload") });
    constructor() {
      super();
      shell.windows.push(this);
    }
    isDestroyed = () => false;
    isFullScreen = () => true;
    isMinimized = () => this.isAway;
    isVisible = () => this.isShown;
    loadURL = async () => {};
    show() {
      this.done.push("show");
      this.isShown = true;
      // Emitted at once, inside the call, so whatever listens for "show" is noted before the
      // caller's next step.
      this.emit("show");
    }
    maximize = () => this.done.push("maximize");
    minimize() {
      this.done.push("minimize");
      this.isAway = true;
    }
    restore = () => this.done.push("restore");
    focus = () => this.done.push("focus");
  }
  const app = { isPackaged: true, getAppPath: () => "/nowhere", getPath: () => "/nowhere" };
  const screen = { getAllDisplays: () => [{ workArea: { x: 0, y: 0, width: 1920, height: 1080 } }] };
  return { app, BrowserWindow, screen, Menu: {}, clipboard: {}, shell: {} };
});
// The saved place fits the fake display and is maximized, which is why "maximize" turns up in the
// expected calls.
vi.mock("../jsonFile.ts", () => ({
  readJson: () => ({ x: 0, y: 0, width: 800, height: 600, maximized: true }),
  writeJson: () => null,
}));

const { host } = await import("../state.ts");
const { revealMainWindow } = await import("./mainWindow.ts");
/**
 * Copied before any test changes a field, as the modules under test hold on to the same host
 * object.
 */
const initial = { ...host };

beforeEach(() => {
  // While the start is pending, revealMainWindow only notes the request, and open() would find no
  // window.
  Object.assign(host, initial, { startupPending: false });
  shell.windows = [];
});

function open() {
  revealMainWindow();
  const [window] = shell.windows;
  if (!window) throw new Error("No window was opened");
  const act = (name: string) => {
    // Emptied first, so the answer covers this one act.
    window.done = [];
    // "stays" marks that the handler prevented the default, which for "close" means the window
    // isn't destroyed.
    if (name === "reveal") revealMainWindow();
    else window.emit(name, { preventDefault: () => window.done.push("stays") });
    return window.done.join(" ");
  };
  return { window, act };
}

test("the first picture shows the window, and its button only puts it away", () => {
  const { act } = open();
  expect(act("ready-to-show")).toBe("maximize show");
  expect(act("close")).toBe("stays minimize");
  // The fake is minimised but still counts as visible, so it is restored without another "show".
  expect(act("reveal")).toBe("restore focus");
  host.isQuitting = true;
  expect(act("close")).toBe("");
  expect(shell.windows).toHaveLength(1);
});

test("a page may keep its window, but can't hold up a wanted quit", async () => {
  const { hardenWebContents } = await import("./navigation.ts");
  // The fake contents lack this method, so an empty one is added before hardenWebContents gets
  // them.
  const page = Object.assign(open().window.webContents, { setWindowOpenHandler() {} });
  hardenWebContents(page as unknown as WebContents);
  const closeAnyway = vi.fn();
  // For this event preventDefault means the opposite of staying: Electron then ignores the page's
  // objection and unloads it.
  page.emit("will-prevent-unload", { preventDefault: closeAnyway });
  expect(closeAnyway).not.toHaveBeenCalled();
  host.isQuitting = true;
  page.emit("will-prevent-unload", { preventDefault: closeAnyway });
  expect(closeAnyway).toHaveBeenCalled();
});

test("a hidden start stays out of sight until somebody asks for the window", () => {
  host.startHidden = true;
  const { window, act } = open();
  expect(act("ready-to-show")).toBe("");
  // The "show" listener maximizes in the middle of the reveal, hence the word between "show" and
  // "focus".
  expect(act("reveal")).toBe("show maximize focus");
  window.emit("closed");
  // The hidden start was used up by the first window, so the one opened after it shows itself as
  // usual.
  revealMainWindow();
  shell.windows[1]?.emit("ready-to-show");
  expect(shell.windows[1]?.done).toContain("show");
});

test("who asks during the start waits for its one window", () => {
  host.startupPending = true;
  revealMainWindow();
  expect(shell.windows).toEqual([]);
  expect(host.revealPending).toBe(true);
  // A launch gate that answers true has dealt with the request, so no main window is created.
  Object.assign(host, { startupPending: false, launchGate: { reveal: () => true } });
  revealMainWindow();
  expect(shell.windows).toEqual([]);
});

test("a page that crashed out of sight is loaded anew, so that calls go on coming", () => {
  vi.useFakeTimers();
  const { window } = open();
  window.webContents.emit("render-process-gone", {}, { reason: "oom" });
  // The reload waits a second after the crash; the fake clock runs that out at once.
  vi.runAllTimers();
  expect(window.done).toEqual(["reload"]);
  vi.useRealTimers();
});

test("a window is found by the name it was opened under, else by its whole address", async () => {
  const { findDetachedWindow, rememberWindowName } = await import("./openWindows.ts");
  const openAt = (path: string, name?: string) => {
    const window = { webContents: { getURL: () => `http://127.0.0.1:41730${path}` } } as BrowserWindow;
    if (name) rememberWindowName(window, name);
    return window;
  };
  const thread = openAt("/teams/12/chats/7");
  const other = openAt("/chats/123?from=/chats/12");
  // Its page has moved on to another address, so only the remembered name can still find it.
  const moved = openAt("/settings", "qlo-stream-12");
  const windows = [thread, other, moved];
  expect(findDetachedWindow(windows, "stream", "12")).toBe(moved);
  expect(findDetachedWindow([thread, other], "stream", "12")).toBeNull();
  expect(findDetachedWindow(windows, "thread", "7")).toBe(thread);
  // "/chats/123" merely begins like chat 12, and the query that names "/chats/12" doesn't count.
  expect(findDetachedWindow(windows, "chat", "12")).toBeNull();
  expect(findDetachedWindow(windows, "workspace", "12")).toBeNull();
});
