/*
 * Drives one page over its DevTools line and reports what happens there as Electron's events.
 * `attach` must come first: it adds the listeners, holds document requests so that navigation can
 * be prevented, and installs the start-up script in a world of its own. Messages from that script
 * come in through a binding and go to `ipcMain`; replies and the host's own messages return by
 * evaluating `__receive` in the same world.
 */
import { EventEmitter } from "node:events";
import { readFileSync } from "node:fs";
import type { WindowOpenHandlerResponse } from "electron";
import type { BrowserWindow } from "./browserWindow.ts";
import type { Line } from "./chromium.ts";
import { ipcMain, syncUrl } from "./messages.ts";
import { createScriptElectron, joinWorlds } from "./pageSide.ts";

const WORLD = "start-up script";
/**
 * The event names by which the two worlds hear each other, already quoted because they are pasted
 * into the source of scripts.
 */
const [PAGE, SCRIPT] = ["page", "script"].map((side) => JSON.stringify(`${side}-${Math.random()}`));

export interface OpenRequest {
  url: string;
  windowName: string;
}

interface PausedRequest {
  requestId: string;
  request: { url: string };
  frameId: string;
}

/** An event whose effect a listener can prevent. */
export const createEvent = <T extends object>(details: T) => ({
  ...details,
  prevented: false,
  // Relies on `this`, so a listener has to call it on the event itself.
  preventDefault() {
    this.prevented = true;
  },
});

/** The page of a window. */
export class WebContents extends EventEmitter {
  /** Asked for by the page, and not opened yet. */
  readonly asked: OpenRequest[] = [];
  /**
   * Null until `attach`; before that, loading, reloading and sending do nothing.
   */
  #line: Line | null = null;
  #url = "";
  /**
   * The address the host itself asked for last. Its request raises no "will-navigate".
   */
  #ownLoad = "";
  /**
   * The context of the start-up script in the current document, or 0 before there is one, when
   * `send` drops its messages.
   */
  #scriptWorld = 0;
  #decide = (_details: { url: string; frameName: string }): WindowOpenHandlerResponse => ({
    action: "allow",
  });

  constructor(readonly owner: BrowserWindow) {
    super();
  }

  setWindowOpenHandler(handler: (details: { url: string; frameName: string }) => WindowOpenHandlerResponse) {
    this.#decide = handler;
  }
  askToOpen = ({ url, windowName }: OpenRequest) => this.#decide({ url, frameName: windowName });
  getURL = () => this.#url;
  isDestroyed = () => this.owner.isDestroyed();
  copyImageAt() {}
  reload = () => void this.#line?.send("Page.reload").catch(() => {});

  async load(url: string) {
    this.#ownLoad = url;
    await this.#line?.send("Page.navigate", { url });
  }

  async executeJavaScript(expression: string) {
    // The result comes back as a copy by value. A promise isn't waited for.
    const answer = await this.#line?.send("Runtime.evaluate", { expression, returnByValue: true });
    return answer?.result.value;
  }

  send(channel: string, ...args: unknown[]) {
    const expression = `__receive(${JSON.stringify([channel, args])})`;
    if (this.#scriptWorld) {
      this.#line?.send("Runtime.evaluate", { contextId: this.#scriptWorld, expression }).catch(() => {});
    }
  }

  /** Before the page runs; a pop-up has its first address from the page that opened it. */
  async attach(line: Line, frame: string, script: string | undefined, firstUrl?: string) {
    this.#line = line;
    this.#ownLoad = firstUrl ?? "";
    // A pop-up keeps its first, empty window for the page it opens on, and no script runs anew in that.
    let needsNewWindow = firstUrl !== undefined;

    line.on("Runtime.executionContextCreated", ({ context }) => {
      // Frames inside the page get a world of the same name, so the frame must match too, or
      // messages would go to one of them.
      const isOwn = context.name === WORLD && context.auxData?.frameId === frame;
      if (isOwn) this.#scriptWorld = context.id;
    });
    line.on("Page.frameNavigated", ({ frame: { parentId, url } }) => {
      // Only the top frame, which has no parent, decides the address of the page.
      if (parentId) return;
      this.#url = url;
      // Another program that follows the browser may have let it go on before its first request could be held.
      if (needsNewWindow && url !== "about:blank") {
        needsNewWindow = false;
        void this.load(url);
      }
    });
    line.on("Page.loadEventFired", () => this.emit("did-finish-load"));
    line.on("Page.lifecycleEvent", ({ name }) => {
      if (name === "firstPaint") this.owner.emit("ready-to-show");
    });
    line.on("Page.windowOpen", (request) => this.asked.push(request));
    line.on("Runtime.bindingCalled", ({ payload }) => this.#receive(payload));
    const answer = async ({ requestId, request: { url }, frameId }: PausedRequest) => {
      // The first request of a pop-up is answered with an empty page, which takes the place of the
      // first window. Then the same address is loaded again, now in a window where the start-up
      // script runs. The flag falls before any of this, so the second request takes the ordinary
      // way below.
      if (needsNewWindow && frameId === frame) {
        needsNewWindow = false;
        // Listens before the request is fulfilled, or the navigation could be over before anyone
        // waits for it.
        const shown = new Promise((resolve) => line.once("Page.frameNavigated", resolve));
        const headers = [{ name: "content-type", value: "text/html" }];
        await line.send("Fetch.fulfillRequest", { requestId, responseCode: 200, responseHeaders: headers });
        await shown;
        await this.load(url);
        return;
      }
      const event = createEvent({ url, isMainFrame: true });
      if (frameId === frame && url !== this.#ownLoad) this.emit("will-navigate", event);
      if (event.prevented) await line.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      else await line.send("Fetch.continueRequest", { requestId });
    };
    // The window may be closed meanwhile.
    line.on("Fetch.requestPaused", (request) => void answer(request).catch(() => {}));

    // The listeners above have to be in place by now, because enabling Runtime reports the
    // contexts that already exist.
    await Promise.all([
      line.send("Page.enable"),
      line.send("Runtime.enable"),
      line.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      line.send("Fetch.enable", { patterns: [{ resourceType: "Document" }] }),
      ...(script ? this.#addStartScript(line, readFileSync(script, "utf8")) : []),
    ]);
  }

  #addStartScript(line: Line, source: string) {
    const runInPages = (code: string, worldName?: string) =>
      line.send("Page.addScriptToEvaluateOnNewDocument", {
        source: `if (window === top) { ${code} }`,
        worldName,
      });
    return [
      line.send("Runtime.addBinding", { name: "__host", executionContextName: WORLD }),
      runInPages(`(${joinWorlds})(${PAGE}, ${SCRIPT});`),
      runInPages(
        `const electron = (${createScriptElectron})((${joinWorlds})(${SCRIPT}, ${PAGE}), "${syncUrl()}");
        (function (require, module, exports) { ${source}
        })(() => electron, { exports: {} }, {});`,
        WORLD,
      ),
    ];
  }

  async #receive(payload: string) {
    const { id, channel, args } = JSON.parse(payload);
    const event = { sender: this };
    // Without an id nobody waits, so the message is only emitted. With one, a result or the text
    // of an error goes back under the same number.
    if (!id) {
      ipcMain.emit(channel, event, ...args);
      return;
    }
    try {
      this.send("__answer", id, { value: await ipcMain.answer(channel, event, args) });
    } catch (error) {
      this.send("__answer", id, { error: String(error) });
    }
  }
}
