import type { Page } from "playwright-core";
import { build } from "vite";
import { openWorld, type TestWorld } from "../../e2e/world.ts";
import type { TableRow } from "../run";

declare global {
  interface Window {
    /** Ends when a message with this text has been painted. */
    messagePainted(text: string): Promise<void>;
    /** From each key to the picture with its letter. */
    keyTimes: number[];
  }
}

const ROUNDS = 12;
const READ_MESSAGES = 100;
const UNREAD_MESSAGES = 5;
const SHORT_DRAFT = 10;
const LONG_DRAFT = 20_000;

if (!process.env.DIST) await build({ logLevel: "error" });

/** How long somebody waits for a chat and for a message, where there are few chats and where there are many. */
export async function benchConversation(): Promise<TableRow[]> {
  const few = await openWorkspace(ROUNDS);
  const many = await openWorkspace(300);
  const table: TableRow[] = [];
  async function compare(name: string, measure: (workspace: Workspace, round: number) => Promise<number>) {
    const times: [number[], number[]] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      times[0].push(await measure(few, round));
      times[1].push(await measure(many, round));
    }
    table.push({ "ms from …": name, ...inRatio("12 chats", times[0], "300 chats", times[1]) });
  }
  try {
    await compare("a click to the chat, opened for the first time", openChat);
    await compare("a click to the chat, opened again", openChat);
    await compare("the socket's frame to the message", hearMessage);
  } finally {
    await few.world.stop();
    await many.world.stop();
  }
  return table;
}

export async function benchDraft(): Promise<TableRow[]> {
  const workspace = await openWorkspace(1);
  try {
    await openChat(workspace, 0);
    const short = await typeInto(workspace.page, SHORT_DRAFT);
    const long = await typeInto(workspace.page, LONG_DRAFT);
    return [
      { "ms from …": "a key to its letter", ...inRatio("10 characters", short, "20 000 characters", long) },
    ];
  } finally {
    await workspace.world.stop();
  }
}

/** What is still held when one chat after the other has been opened. */
export async function benchMemory(): Promise<TableRow[]> {
  const { world, page, chats } = await openWorkspace(100);
  try {
    const tools = await page.context().newCDPSession(page);
    await tools.send("Performance.enable");
    const table: TableRow[] = [];
    let first = 0;
    for (const [index, chat] of chats.entries()) {
      await page.evaluate(
        async ([path, text]) => {
          history.pushState(null, "", path);
          dispatchEvent(new PopStateEvent("popstate"));
          await window.messagePainted(text);
        },
        [`/chats/${chat.id}`, chat.text] as const,
      );
      if (![1, 10, 50, 100].includes(index + 1)) continue;

      await page.waitForTimeout(1000);
      await tools.send("HeapProfiler.collectGarbage");
      const { metrics } = await tools.send("Performance.getMetrics");
      const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
      const megabytes = read("JSHeapUsedSize") / 2 ** 20;
      first ||= megabytes;
      table.push({
        "opened chats": String(index + 1),
        "heap, MB": `${megabytes.toFixed(1)} (${(megabytes / first).toFixed(2)} ×)`,
        elements: String(read("Nodes")),
        listeners: String(read("JSEventListeners")),
      });
    }
    return table;
  } finally {
    await world.stop();
  }
}

interface Workspace {
  world: TestWorld;
  page: Page;
  /** The newest first, as the list shows them. */
  chats: { id: string; title: string; text: string }[];
}

async function openWorkspace(count: number): Promise<Workspace> {
  const world = await openWorld();
  const { keys } = (await world.service.control("POST", "/reset")) as {
    keys: Record<string, { id: string }>;
  };
  const chats: Workspace["chats"] = [];
  for (let number = 1; number <= count; number++) {
    const title = `Chat ${number}`;
    const body = { type: "GROUP_CHAT", title, user_ids: [keys.admin?.id] };
    const { id } = (await world.service.control("POST", "/as/owner/client-api/chats", body)) as {
      id: string;
    };
    const text = `Said in chat ${number}.`;
    const say = (user: string, count: number) =>
      world.service.control("POST", "/messages", { thread: id, user, text, count });
    await say("owner", READ_MESSAGES);
    await say("admin", UNREAD_MESSAGES);
    chats.unshift({ id, title, text });
  }
  const page = await world.open("/favicon.ico", { user: "owner" });
  await page.addInitScript(() => {
    window.messagePainted = async (text) => {
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector("[role=log]")?.textContent?.includes(text));
      await new Promise((resolve) => setTimeout(resolve));
    };
    window.keyTimes = [];
    addEventListener("keydown", async ({ timeStamp }) => {
      await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve));
      window.keyTimes.push(performance.now() - timeStamp);
    });
    const { get, set } = Object.getOwnPropertyDescriptor(WebSocket.prototype, "onmessage") ?? {};
    Object.defineProperty(WebSocket.prototype, "onmessage", {
      get,
      set(listener) {
        this.addEventListener("message", ({ data }: MessageEvent) => {
          const [text] = /Just now, \d+\./.exec(String(data)) ?? [];
          if (text) performance.mark(text);
        });
        set?.call(this, listener);
      },
    });
  });
  await page.goto(world.url);
  await page.getByRole("button", { name: `Chat ${count}`, exact: true }).waitFor();
  await page.waitForTimeout(3000);
  return { world, page, chats };
}

async function openChat({ page, chats }: Workspace, round: number): Promise<number> {
  const { title, text } = chats[round] ?? { title: "", text: "" };
  const row = page.getByRole("button", { name: title, exact: true });
  const time = await row.evaluate(async (button: HTMLElement, text) => {
    const begin = performance.now();
    button.click();
    await window.messagePainted(text);
    return performance.now() - begin;
  }, text);
  // The rest of what belongs to it arrives.
  await page.waitForTimeout(700);
  return time;
}

/** In the chat that was opened last. */
async function hearMessage({ world, page, chats }: Workspace, round: number): Promise<number> {
  const text = `Just now, ${round}.`;
  const painted = page.evaluate(async (text) => {
    await window.messagePainted(text);
    return performance.now() - (performance.getEntriesByName(text)[0]?.startTime ?? Number.NaN);
  }, text);
  await world.service.control("POST", "/messages", { thread: chats[ROUNDS - 1]?.id, user: "admin", text });
  return painted;
}

async function typeInto(page: Page, length: number): Promise<number[]> {
  const field = page.getByRole("textbox", { name: "Текст сообщения" });
  await field.fill("word ".repeat(length / 5));
  await page.waitForTimeout(500);
  await page.evaluate(() => window.keyTimes.splice(0));
  for (let round = 0; round < ROUNDS * 4; round++) await page.keyboard.press("a", { delay: 50 });
  return page.evaluate(() => window.keyTimes);
}

/** The machine's other work only ever adds to a time, so the shortest counts. */
function inRatio(name: string, times: number[], otherName: string, otherTimes: number[]): TableRow {
  const [time, otherTime] = [Math.min(...times), Math.min(...otherTimes)];
  return {
    [name]: time.toFixed(1),
    [otherName]: `${otherTime.toFixed(1)} (${(otherTime / time).toFixed(2)} ×)`,
  };
}
