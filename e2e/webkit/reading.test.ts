import { By, Origin } from "selenium-webdriver";
import { expect, test } from "vitest";
import { openJourneyWorld } from "../journeyWorld.ts";
import { swipeDown } from "./fingers.ts";
import { FIELD, openWebKit, saying, type WebKitPage } from "./openWebKit.ts";

declare module "selenium-webdriver" {
  interface Actions {
    scroll(x: number, y: number, deltaX: number, deltaY: number, origin: string): this;
  }
}

const world = await openJourneyWorld();
const LIST = By.css('[role="log"]');

declare global {
  interface Window {
    /** The messages that were drawn, and by how much one of them went back up, in px. */
    reading: { passed: Set<string>; jump: number };
  }
}

function watchReading(): void {
  const reading = { passed: new Set<string>(), jump: 0 };
  window.reading = reading;
  const list = document.querySelector("[role=log]") as HTMLElement;
  let inView = new Map<string, { lowest: number; back: number }>();
  const look = () =>
    requestAnimationFrame(() => {
      // The last observer is called when the list has answered all changes of size: what is then there is painted.
      const painted = new ResizeObserver(() => {
        painted.disconnect();
        const before = inView;
        inView = new Map();
        for (const row of list.querySelectorAll<HTMLElement>("[data-msg-id]")) {
          const id = row.dataset.msgId ?? "";
          const { top, bottom } = row.getBoundingClientRect();
          reading.passed.add(id);
          if (bottom < 0 || top > innerHeight) continue;
          const was = before.get(id) ?? { lowest: top, back: 0 };
          const back = was.lowest - top;
          // iPhones may show a row for one frame before its height is known.
          reading.jump = Math.max(reading.jump, Math.min(back, was.back));
          inView.set(id, { lowest: Math.max(was.lowest, top), back });
        }
        look();
      });
      painted.observe(list);
    });
  look();
}

/** Gives what reads on by one movement. */
const WAYS: Record<string, (page: WebKitPage) => () => Promise<unknown>> = {
  "with the wheel": ({ driver }) => {
    let turned = 0;
    return () => {
      // The engine takes the way from where the wheel was before.
      turned -= 500;
      return driver.actions().scroll(1100, 400, 0, turned, Origin.VIEWPORT).perform();
    };
  },
  "with a finger on an iPhone": (page) => async () => expect(await swipeDown(page, LIST)).toBe("smooth"),
};

test.each(Object.entries(WAYS))("one reads back %s, and nothing stops or jumps", async (way, prepare) => {
  const isPhone = way.includes("iPhone");
  const page = await openWebKit(world, world.place("long").path, { user: "owner", isPhone });
  const run = <T>(look: () => T) => page.driver.executeScript<T>(look);
  await page.see(saying("Непрочитанные сообщения"));
  await run(watchReading);
  const readOn = prepare(page);
  for (let round = 0; (await run(() => window.reading.passed.size)) < 400; round++) {
    // Slowly, and now and then without a rest.
    for (let moves = round % 4 === 3 ? 4 : 1; moves > 0; moves--) await readOn();
    const news = { thread: "long", user: "ilya", text: "Пока вы читаете" };
    await world.service.control("POST", "/messages", news);
    await expect.poll(() => run(() => document.querySelector("[role=log]")?.scrollTop)).toBeGreaterThan(0);
  }
  expect(await run(() => window.reading.jump)).toBeLessThanOrEqual(1);
});

test("the last message stays in view while a long answer is written", async () => {
  const thread = world.place("ilya-chat");
  for (const text of [..."Их больше, чем видно.", "Последнее"])
    await world.service.control("POST", "/messages", { thread: thread.id, user: "owner", text });
  const { driver, click, see, type } = await openWebKit(world, thread.path, { user: "owner", isPhone: true });
  await see(saying("Последнее"));
  await click(FIELD);
  const wayToEnd = () =>
    driver.executeScript(() => {
      const list = document.querySelector("[role=log]");
      return list && list.scrollHeight - list.clientHeight - list.scrollTop;
    });
  await type("Строка\n".repeat(4));
  await expect.poll(async () => (await driver.findElement(FIELD).getRect()).height).toBeGreaterThan(100);
  await expect.poll(wayToEnd).toBe(0);
  await type("и слово");
  expect(await wayToEnd()).toBe(0);
});
