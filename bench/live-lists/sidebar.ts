import { openWorld } from "../../e2e/world.ts";

const WARM_UP = 10;
const SAMPLES = 30;
/** Time for all that a message brings with it, such as the unread counts. */
const PAUSE_MS = 400;

export interface SidebarTimes {
  /** From the socket's frame to the picture in which the chat stands first. */
  painted: number[];
  /** How long the page's thread worked until the next message; waiting for the machine doesn't count. */
  worked: number[];
}

/** Messages to the chats at the end of the list, in the built client. */
export async function measureSidebar(count: number): Promise<SidebarTimes> {
  const world = await openWorld();
  try {
    const { control } = world.service;
    const { keys } = (await control("POST", "/reset")) as { keys: Record<string, { id: string }> };
    const chatIds: string[] = [];
    for (let number = 1; number <= count; number++) {
      const body = { type: "GROUP_CHAT", title: `Chat ${number}`, user_ids: [keys.admin?.id] };
      const { id } = (await control("POST", "/as/owner/client-api/chats", body)) as { id: string };
      await control("POST", "/messages", { thread: id, user: "owner", text: `Said in chat ${number}.` });
      chatIds.push(id);
    }
    const page = await world.open("/favicon.ico", { user: "owner" });
    await page.addInitScript(markFrames);
    await page.goto(world.url);
    await page.locator(`[data-item-id="${chatIds.at(-1)}"]`).waitFor({ timeout: 120_000 });
    await page.waitForTimeout(5000);

    const tools = await page.context().newCDPSession(page);
    await tools.send("Performance.enable", { timeDomain: "threadTicks" });
    const workedMs = async () => {
      const { metrics } = await tools.send("Performance.getMetrics");
      return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
    };
    const times: SidebarTimes = { painted: [], worked: [] };
    for (const [round, id] of chatIds.slice(0, WARM_UP + SAMPLES).entries()) {
      const text = `Just now, ${round}.`;
      const begin = await workedMs();
      const [painted] = await Promise.all([
        page.evaluate(untilPainted, { id, text }),
        control("POST", "/messages", { thread: id, user: "admin", text }),
      ]);
      await page.waitForTimeout(PAUSE_MS);
      if (round < WARM_UP) continue;
      times.painted.push(painted);
      times.worked.push((await workedMs()) - begin);
    }
    return times;
  } finally {
    await world.stop();
  }
}

function markFrames() {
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
}

async function untilPainted({ id, text }: { id: string; text: string }): Promise<number> {
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(`[data-item-id="${id}"]`)?.textContent?.includes(text));
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - (performance.getEntriesByName(text)[0]?.startTime ?? Number.NaN);
}
