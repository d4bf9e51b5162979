import type { Page } from "playwright-core";
import { median } from "../median.ts";
import type { TableRow } from "../run";
import { hearMessage, openWorkspace, type Workspace } from "../workspace.ts";
import { markAct, readWork, traceMainThread } from "./mainThread.ts";

const ROUNDS = 12;
const MESSAGES = { read: 100, unread: 5 };
const TIMELINE = "[role=log]";
const SHORT_DRAFT = 10;
const LONG_DRAFT = 20_000;

/** How long somebody waits for a chat and for a message, where there are few chats and where there are many. */
export async function benchConversation(): Promise<TableRow[]> {
  const few = await openWorkspace(ROUNDS, MESSAGES);
  const many = await openWorkspace(300, MESSAGES);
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
    await compare("the socket's frame to the message", hearInLastOpenedChat);
  } finally {
    await few.world.stop();
    await many.world.stop();
  }
  return table;
}

export async function benchDraft(): Promise<TableRow[]> {
  const workspace = await openWorkspace(1, MESSAGES);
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

/**
 * What Enter and a message of somebody else cost the main thread until it rests, beside a key to its letter. Processor
 * time, so that the machine's other work counts little; what waits until the browser is idle holds nobody up.
 */
export async function benchMainThread(): Promise<TableRow[]> {
  const { world, page, chats } = await openWorkspace(ROUNDS, MESSAGES);
  const [chat] = chats;
  if (!chat) throw new Error("The workspace has no chats");
  try {
    await page.getByRole("button", { name: chat.title, exact: true }).click();
    await page.getByRole("textbox", { name: "Текст сообщения" }).fill("word word ");
    await page.waitForTimeout(3000);
    const rest = () => page.waitForTimeout(1000);
    const endTrace = await traceMainThread(page);
    for (let round = 0; round < ROUNDS; round++) {
      await markAct(page, "nothing");
      await rest();
      await markAct(page, "a key to its letter");
      await page.keyboard.press("a");
      await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
      await markAct(page, "other");
      await rest();
      await markAct(page, "Enter");
      await page.keyboard.press("Enter");
      await rest();
      await markAct(page, "a message of somebody else");
      const message = { thread: chat.id, user: "admin", text: `Heard, ${round}.` };
      await world.service.control("POST", "/messages", message);
      await rest();
      await markAct(page, "other");
      await page.keyboard.type("word ");
      await rest();
    }
    const work = readWork(await endTrace());
    const cost = (act: string) => median(work.get(act) ?? []);
    const key = cost("a key to its letter");
    return ["Enter", "a message of somebody else"].map((act) => {
      const time = cost(act) - cost("nothing");
      return {
        "ms of the main thread for …": act,
        "in all": `${time.toFixed(1)} (${(time / key).toFixed(1)} ×)`,
        "a key to its letter": key.toFixed(1),
      };
    });
  } finally {
    await world.stop();
  }
}

/** What is still held when one chat after the other has been opened. */
export async function benchMemory(): Promise<TableRow[]> {
  const { world, page, chats } = await openWorkspace(100, MESSAGES);
  try {
    const tools = await page.context().newCDPSession(page);
    await tools.send("Performance.enable");
    const table: TableRow[] = [];
    let first = 0;
    for (const [index, chat] of chats.entries()) {
      await page.evaluate(
        async ([path, timeline, text]) => {
          history.pushState(null, "", path);
          dispatchEvent(new PopStateEvent("popstate"));
          await window.textPainted(timeline, text);
        },
        [`/chats/${chat.id}`, TIMELINE, chat.text] as const,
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

async function openChat({ page, chats }: Workspace, round: number): Promise<number> {
  const { title, text } = chats[round] ?? { title: "", text: "" };
  const row = page.getByRole("button", { name: title, exact: true });
  const time = await row.evaluate(
    async (button: HTMLElement, { timeline, text }) => {
      const begin = performance.now();
      button.click();
      await window.textPainted(timeline, text);
      return performance.now() - begin;
    },
    { timeline: TIMELINE, text },
  );
  // The rest of what belongs to it arrives.
  await page.waitForTimeout(700);
  return time;
}

function hearInLastOpenedChat(workspace: Workspace, round: number): Promise<number> {
  return hearMessage(workspace, { chatId: workspace.chats[ROUNDS - 1]?.id ?? "", selector: TIMELINE, round });
}

/** From each key to the picture with its letter. */
async function typeInto(page: Page, length: number): Promise<number[]> {
  const field = page.getByRole("textbox", { name: "Текст сообщения" });
  await field.fill("word ".repeat(length / 5));
  await page.waitForTimeout(500);
  const times = await page.evaluateHandle(() => {
    const times: number[] = [];
    addEventListener("keydown", async ({ timeStamp }) => {
      await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve));
      times.push(performance.now() - timeStamp);
    });
    return times;
  });
  for (let round = 0; round < ROUNDS * 4; round++) await page.keyboard.press("a", { delay: 50 });
  return times.jsonValue();
}

/** The machine's other work only ever adds to a time, so the shortest counts. */
function inRatio(name: string, times: number[], otherName: string, otherTimes: number[]): TableRow {
  const [time, otherTime] = [Math.min(...times), Math.min(...otherTimes)];
  return {
    [name]: time.toFixed(1),
    [otherName]: `${otherTime.toFixed(1)} (${(otherTime / time).toFixed(2)} ×)`,
  };
}
