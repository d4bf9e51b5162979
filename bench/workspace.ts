import type { Page } from "playwright-core";
import { build } from "vite";
import { openWorld, type TestWorld } from "../e2e/world.ts";

declare global {
  interface Window {
    /** Ends when this text has been painted inside the element. */
    textPainted(selector: string, text: string): Promise<void>;
  }
}

export interface Workspace {
  world: TestWorld;
  page: Page;
  /** The newest first, as the list shows them. */
  chats: { id: string; title: string; text: string }[];
}

if (!process.env.DIST) await build({ logLevel: "error" });

/** The built client at rest, in a workspace with this many more chats and these messages in each. */
export async function openWorkspace(
  count: number,
  { read, unread }: { read: number; unread: number },
): Promise<Workspace> {
  const world = await openWorld({ inWholeBrowser: true });
  try {
    await world.reset();
    const { control } = world.service;
    const chats: Workspace["chats"] = [];
    for (let number = 1; number <= count; number++) {
      const title = `Chat ${number}`;
      const body = { type: "GROUP_CHAT", title, user_ids: [world.place("admin").id] };
      const { id } = (await control("POST", "/as/owner/client-api/chats", body)) as { id: string };
      const text = `Said in chat ${number}.`;
      await control("POST", "/messages", { thread: id, user: "owner", text, count: read });
      if (unread > 0) await control("POST", "/messages", { thread: id, user: "admin", text, count: unread });
      chats.unshift({ id, title, text });
    }
    const page = await world.open("/favicon.ico", { user: "owner" });
    await page.addInitScript(watchPage);
    await page.goto(world.url);
    await page.locator(`[data-item-id="${chats[0]?.id}"]`).waitFor({ timeout: 120_000 });
    await page.waitForTimeout(5000);
    return { world, page, chats };
  } catch (error) {
    await world.stop();
    throw error;
  }
}

/** Somebody writes to the chat: ms from the socket's frame to the picture with the message inside the element. */
export async function hearMessage(
  { world, page }: Workspace,
  { chatId, selector, round }: { chatId: string; selector: string; round: number },
): Promise<number> {
  const text = `Just now, ${round}.`;
  const [time] = await Promise.all([
    page.evaluate(
      async ({ selector, text }) => {
        await window.textPainted(selector, text);
        return performance.now() - (performance.getEntriesByName(text)[0]?.startTime ?? Number.NaN);
      },
      { selector, text },
    ),
    world.service.control("POST", "/messages", { thread: chatId, user: "admin", text }),
  ]);
  return time;
}

function watchPage() {
  window.textPainted = async (selector, text) => {
    do await new Promise(requestAnimationFrame);
    while (!document.querySelector(selector)?.textContent?.includes(text));
    await new Promise((resolve) => setTimeout(resolve));
  };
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
