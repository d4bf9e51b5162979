/*
 * Starts a Chromium process on a given profile directory, reads its DevTools address from what it
 * prints, and speaks the protocol over one WebSocket. Every session shares that socket: a reply
 * finds its caller by number, while an event goes to the emitter kept for its session id. Callers
 * await the launch, open a line for each session they learn of, and end with `close`, which waits
 * until the process is gone.
 */
import { spawn } from "node:child_process";
import { EventEmitter, once } from "node:events";
import type { CDPSession } from "playwright-core";
import WebSocket from "ws";

/** The DevTools protocol with one page, or with the browser itself. */
export type Line = Pick<CDPSession, "send" | "on" | "once">;

const ARGUMENTS = [
  "--remote-debugging-port=0",
  "--no-startup-window",
  "--no-first-run",
  "--no-default-browser-check",
  "--no-sandbox",
  "--disable-gpu",
  "--disable-popup-blocking",
  "--ignore-certificate-errors",

  "--lang=ru-RU",
  "--accept-lang=ru-RU",
  "--use-fake-device-for-media-stream",
  "--use-fake-ui-for-media-stream",
  "--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup,HttpsUpgrades,PaintHolding",
];

interface Answer {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

export async function launchChromium(profile: string) {
  const hasScreen = process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  const isSeen = hasScreen && process.env.QLO_DESKTOP_SEEN;
  const browser = spawn(
    process.env.CHROMIUM ?? "chromium",
    [...ARGUMENTS, ...(isSeen ? [] : ["--headless=new"]), `--user-data-dir=${profile}`],
    { stdio: ["ignore", "ignore", "pipe"] },
  );
  // The browser would outlive a process that is ended from outside.
  const kill = () => void browser.kill();
  process.once("exit", kill);
  for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit());

  // Port 0 leaves the choice of a port to the system, so the address is known only from this
  // output. If the browser exits before it prints one, all it wrote becomes the error's message.
  const endpoint = await new Promise<string>((resolve, reject) => {
    let output = "";
    browser.stderr.on("data", (part) => {
      output += part;
      const found = /DevTools listening on (ws:\S+)/.exec(output)?.[1];
      if (found) resolve(found);
    });
    browser.once("error", reject);
    browser.once("exit", () => reject(new Error(output)));
  });
  const socket = new WebSocket(endpoint);
  await once(socket, "open");

  let calls = 0;
  const waiting = new Map<number, (answer: Answer) => void>();
  const lines = new Map<string, EventEmitter>();
  socket.on("message", (data) => {
    const answer: Answer = JSON.parse(String(data));
    // Calls are numbered from 1, so a message without an id is an event. One without a session id
    // comes from the browser itself and goes to the line kept under "".
    if (answer.id) {
      waiting.get(answer.id)?.(answer);
      waiting.delete(answer.id);
    } else {
      lines.get(answer.sessionId ?? "")?.emit(answer.method ?? "", answer.params);
    }
  });

  function openLine(sessionId = ""): Line {
    // Lines opened twice for one session share an emitter, so both hear its events.
    const events = lines.get(sessionId) ?? new EventEmitter().setMaxListeners(0);
    lines.set(sessionId, events);
    const send = (method: string, params: object = {}) =>
      new Promise((resolve, reject) => {
        const id = ++calls;
        waiting.set(id, ({ error, result }) =>
          error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result),
        );
        // For the browser's own line the empty id spreads to nothing, and the field is left out.
        socket.send(JSON.stringify({ id, method, params, ...(sessionId && { sessionId }) }));
      });
    return Object.assign(events, { send }) as unknown as Line;
  }

  const browserLine = openLine();
  return {
    endpoint,
    browser: browserLine,
    openLine,
    async close() {
      process.off("exit", kill);
      // False when the process has already ended, which settles the race below at once. Otherwise
      // the exit counts as well as the reply, since the connection may drop before a reply comes.
      const ended = browser.exitCode === null && once(browser, "exit");
      await Promise.race([browserLine.send("Browser.close"), ended]).catch(() => {});
      await ended;
      socket.close();
    },
  };
}

export type Chromium = Awaited<ReturnType<typeof launchChromium>>;
