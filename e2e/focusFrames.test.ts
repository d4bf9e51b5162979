import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openJourneyWorld } from "./journeyWorld.ts";

const world = await openJourneyWorld();

/** How much of the frame around what has the focus lies beyond the edge of a box around it. */
function hiddenFrame(): number {
  const focused = document.activeElement as HTMLElement;
  // The title of a row draws the frame around its row.
  const after = getComputedStyle(focused, "::after");
  const isAroundRow = after.outlineStyle !== "none";
  const { outlineWidth, outlineOffset } = isAroundRow ? after : getComputedStyle(focused);
  const reach = Number.parseFloat(outlineWidth) + Number.parseFloat(outlineOffset);
  const framed = (isAroundRow && focused.offsetParent) || focused;
  const frame = framed.getBoundingClientRect();
  let hidden = 0;
  for (let box = framed.parentElement; box; box = box.parentElement) {
    if (getComputedStyle(box).overflowY === "visible") continue;
    const { left, right, top, bottom } = box.getBoundingClientRect();
    const beyond = [left - frame.left, frame.right - right, top - frame.top, frame.bottom - bottom];
    hidden = Math.max(hidden, ...beyond.map((distance) => Math.round(distance + reach)));
  }
  return hidden;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test.each<[list: string, place: string, key: string, steps: number, enter: (page: Page) => Promise<void>]>([
  ["folders", "boris-chat", "Tab", 5, (page) => button(page, "Добавить").focus()],
  ["statuses and chats of a stream", "dev", "Tab", 22, (page) => button(page, "Канбан").focus()],
  [
    "files of a chat",
    "gallery",
    "Tab",
    10,
    async (page) => {
      await button(page, "Открыть детали чата").click();
      await page.getByRole("tab", { name: "Файлы" }).click();
    },
  ],
  [
    "emoji",
    "boris-chat",
    "ArrowDown",
    12,
    async (page) => {
      await button(page, "Эмодзи и стикеры").click();
      await page.getByRole("searchbox", { name: "Поиск эмодзи" }).focus();
    },
  ],
])("who steps through the %s sees the whole frame of the focus", async (_, place, key, steps, enter) => {
  const page = await world.open(world.place(place).path, { user: "owner" });
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  await enter(page);
  for (let step = 0; step < steps; step++) {
    await page.keyboard.press(key);
    await expect.poll(() => page.evaluate(hiddenFrame)).toBe(0);
  }
});
