import { hearMessage, openWorkspace } from "../workspace.ts";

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
  const workspace = await openWorkspace(count, { read: 1, unread: 0 });
  const { world, page, chats } = workspace;
  try {
    const tools = await page.context().newCDPSession(page);
    await tools.send("Performance.enable", { timeDomain: "threadTicks" });
    const workedMs = async () => {
      const { metrics } = await tools.send("Performance.getMetrics");
      return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
    };
    const times: SidebarTimes = { painted: [], worked: [] };
    const oldest = chats.slice(-(WARM_UP + SAMPLES)).reverse();
    for (const [round, { id }] of oldest.entries()) {
      const begin = await workedMs();
      const painted = await hearMessage(workspace, { chatId: id, selector: `[data-item-id="${id}"]`, round });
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
