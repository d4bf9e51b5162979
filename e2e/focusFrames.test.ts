import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, messages } from "./chatPage.ts";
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

/** The keyboard's way to the menu of a row, which ends with the deletion. */
async function deleteChat(page: Page, title: string) {
  await button(page, title).focus();
  await page.keyboard.press("Shift+F10");
  await page.locator("[role=menuitem]:focus").waitFor();
  await page.keyboard.press("End");
  await page.locator("[role=menuitem]:focus", { hasText: "Удалить" }).press("Enter");
  await button(page, title).waitFor({ state: "detached" });
}

test.each<[action: string, place: string, act: (page: Page) => Promise<void>, next: string]>([
  [
    "a chat in a stream's table is deleted",
    "dev",
    (page) => deleteChat(page, "Тёмная тема кабинета"),
    "Напоминание о забытом заказе",
  ],
  [
    "a chat on a stream's board is deleted",
    "dev",
    async (page) => {
      await button(page, "Канбан").click();
      await deleteChat(page, "Тёмная тема кабинета");
    },
    "Напоминание о забытом заказе",
  ],
  [
    "a chat is closed by its button",
    "boris-chat",
    async (page) => {
      await field(page).waitFor();
      await button(page, "Закрыть чат").press("Enter");
      await field(page).waitFor({ state: "detached" });
    },
    "Борис",
  ],
  [
    "a message is chosen",
    "team",
    async (page) => {
      await messages(page).first().waitFor();
      const row = message(page, "Встреча переезжает").locator("..");
      await row.getByRole("button", { name: "Ещё действия" }).press("Enter");
      // The menu begins with the reactions, and ends with this.
      await page.locator("[role=menuitemcheckbox]:focus").press("ArrowUp");
      await page.locator("[role=menuitem]:focus", { hasText: "Выделить" }).press("Enter");
    },
    "Выбрать сообщение для пересылки",
  ],
  ["a menu is opened", "boris-chat", (page) => button(page, "Добавить").press("Enter"), "Чат"],
])("%s, and the keyboard goes on from there", async (_, place, act, next) => {
  const page = await world.open(world.place(place).path, { user: "owner" });
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  await act(page);
  const focused = () => {
    const element = document.activeElement;
    return element?.getAttribute("aria-label") ?? element?.textContent;
  };
  await expect.poll(() => page.evaluate(focused)).toBe(next);
});
