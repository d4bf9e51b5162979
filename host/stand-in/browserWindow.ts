/*
 * Offers the interface of Electron's BrowserWindow over Chromium windows that are driven by
 * DevTools protocol commands. followWindows has to run first, as it sets the connection that
 * windows send on. A window made by the program asks Chromium for a page and waits in a queue
 * until admit hands it the attached target. A pop-up goes the other way: its target comes first,
 * admit asks the opener, and a window is then built around it. Both meet in adopt, and both leave
 * the shared list through leave, whether the program or Chromium closes them.
 */
import { EventEmitter } from "node:events";
import { pathToFileURL } from "node:url";
import type { BrowserWindowConstructorOptions, Rectangle } from "electron";
import type { Chromium } from "./chromium.ts";
import { createEvent, type OpenRequest, WebContents } from "./webContents.ts";

let chromium: Chromium;
/**
 * In order of creation. isFocused takes the last one for the window in front, so focus and show
 * don't change its answer.
 */
let windows: BrowserWindow[] = [];

/** Told of each new page, and when the last window is gone. */
export const windowEvents = new EventEmitter();

interface Target {
  sessionId: string;
  targetInfo: { targetId: string; type: string; url: string; openerId?: string };
}

export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => [...windows];
  static fromWebContents = (contents: WebContents) =>
    windows.find((one) => one.webContents === contents) ?? null;

  readonly webContents = new WebContents(this);
  /**
   * Empty until adopt fills it in; commands that name the target need it, which is why minimize
   * waits for #ready.
   */
  target = "";
  #isDestroyed = false;
  #isVisible: boolean;
  #isMinimized = false;
  #isMaximized = false;
  #ready: Promise<void>;
  #bounds: Rectangle;

  constructor(
    readonly options: BrowserWindowConstructorOptions = {},
    popup?: { target: Target; url: string },
  ) {
    super();
    this.setMaxListeners(0);
    const { show = true, x = 0, y = 0, width = 800, height = 600 } = options;
    this.#isVisible = show;
    this.#bounds = { x, y, width, height };
    // The window is listed before the event goes out, so a listener can already find it with
    // fromWebContents.
    windows.push(this);
    windowEvents.emit("page", this.webContents);
    this.#ready = popup ? this.adopt(popup.target, popup.url) : this.#create();
    // It may be closed before it stands. Whoever loads a page there hears of it.
    this.#ready.catch(() => {});
  }

  async #create() {
    const { x: left, y: top, width, height } = this.#bounds;
    // Queued before the command is sent, because the attachment may be reported before the
    // command's own reply.
    const attached = new Promise<void>((resolve) => created.push({ window: this, resolve }));
    await chromium.browser.send("Target.createTarget", {
      url: "about:blank",
      newWindow: true,
      left,
      top,
      width,
      height,
    });
    // The reply only says that the target exists. Loading must wait until adopt has attached the
    // contents.
    await attached;
  }

  async adopt({ sessionId, targetInfo: { targetId } }: Target, firstUrl?: string) {
    this.target = targetId;
    const line = chromium.openLine(sessionId);
    // The page is still paused here, and attach gets the preload path before the last line lets it
    // run.
    await this.webContents.attach(line, targetId, this.options.webPreferences?.preload, firstUrl);
    const { x: left, y: top, ...size } = this.#bounds;
    // Only a pop-up has a first address. Chromium placed it by itself, whereas #create has already
    // sent the bounds of the others.
    if (firstUrl !== undefined) await this.#place({ left, top, ...size });
    await line.send("Runtime.runIfWaitingForDebugger");
  }

  async #place(bounds: { windowState: "normal" | "minimized" } | { left: number; top: number }) {
    const { windowId } = await chromium.browser.send("Browser.getWindowForTarget", { targetId: this.target });
    await chromium.browser.send("Browser.setWindowBounds", { windowId, bounds });
  }

  async loadURL(url: string) {
    await this.#ready;
    await this.webContents.load(url);
  }
  /**
   * A query of { a: "1" } ends the address with "?a=1"; without one it ends with a bare question
   * mark.
   */
  loadFile = (path: string, { query }: { query?: Record<string, string> } = {}) =>
    this.loadURL(`${pathToFileURL(path)}?${new URLSearchParams(query)}`);

  isDestroyed = () => this.#isDestroyed;
  isVisible = () => this.#isVisible && !this.#isMinimized;
  isMinimized = () => this.#isMinimized;
  isMaximized = () => this.#isMaximized;
  isFullScreen = () => false;
  isFocused = () => this.isVisible() && windows.at(-1) === this;
  getBounds = () => this.#bounds;
  getNormalBounds = this.getBounds;

  show() {
    this.#isVisible = true;
    this.emit("show");
  }
  showInactive = this.show;
  hide() {
    this.#isVisible = false;
    this.emit("hide");
  }
  maximize() {
    this.#isMaximized = true;
    this.emit("maximize");
  }
  minimize() {
    this.#isMinimized = true;
    void this.#ready.then(() => this.#place({ windowState: "minimized" })).catch(() => {});
    this.emit("minimize");
  }
  restore() {
    this.#isMinimized = false;
    void this.#place({ windowState: "normal" }).catch(() => {});
    this.emit("restore");
  }
  focus() {
    this.emit("focus");
    windowEvents.emit("focus", this);
  }

  // Nothing of the kind can be seen here.
  setAlwaysOnTop() {}
  setVisibleOnAllWorkspaces() {}
  setAutoHideMenuBar() {}
  setMenuBarVisibility() {}

  /** As its own button does it. */
  close() {
    // A listener that prevents the event keeps the window open. destroy doesn't ask and emits no
    // "close".
    const event = createEvent({});
    this.emit("close", event);
    if (!event.prevented) this.destroy();
  }
  destroy() {
    void chromium.browser.send("Target.closeTarget", { targetId: this.target }).catch(() => {});
    // Doesn't wait for Chromium. When the detachment is reported later, the window is no longer in
    // the list, so leave isn't called twice for it.
    this.leave();
  }
  leave() {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    // The list shrinks before the events, so listeners of "closed" no longer see this window, and
    // "none" comes after the last one has gone.
    windows = windows.filter((window) => window !== this);
    this.webContents.emit("destroyed");
    this.emit("closed");
    if (!windows.length) windowEvents.emit("none");
  }
}

/**
 * First in, first out: admit gives a page without a known opener to the window that has waited
 * longest, so pages must attach in the order they were asked for.
 */
const created: { window: BrowserWindow; resolve(): void }[] = [];

export async function followWindows(browser: Chromium) {
  chromium = browser;
  const { browser: line } = chromium;
  // The listeners stand before the command below, which starts the reports. It also pauses new
  // targets at their start, so admit has to release them.
  line.on("Target.attachedToTarget", (target) => void admit(target).catch(() => {}));
  line.on("Target.detachedFromTarget", ({ targetId }) => {
    windows.find((window) => window.target === targetId)?.leave();
  });
  await line.send("Target.setAutoAttach", { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
}

async function admit(target: Target) {
  const { sessionId, targetInfo } = target;
  const line = chromium.openLine(sessionId);
  // Workers and other targets get no window, but they are paused as well and would never start
  // without this.
  if (targetInfo.type !== "page") {
    await line.send("Runtime.runIfWaitingForDebugger");
    return;
  }
  const opener = windows.find((window) => window.target === targetInfo.openerId)?.webContents;
  if (!opener) {
    const next = created.shift();
    await next?.window.adopt(target);
    next?.resolve();
    return;
  }
  // Requests noted by the opener are used up in order. With none waiting, the target's own address
  // and an empty name stand in.
  const request: OpenRequest = opener.asked.shift() ?? { url: targetInfo.url, windowName: "" };
  const { action, overrideBrowserWindowOptions } = opener.askToOpen(request);
  if (action === "deny") {
    // While a pop-up waits for the debugger, its opener stands still too. Nothing of its address is asked for meanwhile.
    await line.send("Fetch.enable");
    await line.send("Runtime.runIfWaitingForDebugger");
    await chromium.browser.send("Target.closeTarget", { targetId: targetInfo.targetId });
    return;
  }
  // The second argument makes the constructor adopt this target instead of creating one. Adoption
  // is still running when the opener's event goes out, and loadURL waits for it.
  const window = new BrowserWindow(overrideBrowserWindowOptions, { target, url: request.url });
  opener.emit("did-create-window", window, { url: request.url, frameName: request.windowName });
}
