import { expect, test } from "vitest";
import { message, pathOf, write } from "./chatPage.ts";
import { countUnread } from "./countUnread.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

test("by the keyboard alone one finds a message, goes to it and searches on in its chat", async () => {
  const page = await world.open("/", { user: "owner" });
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  const field = page.getByRole("combobox", { name: "Поиск" });

  await page.keyboard.press("Control+k");
  await field.waitFor();
  await page.keyboard.type("кот съел");
  await page.getByRole("option", { name: /кот съел занавеску/ }).waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await message(page, "А у меня кот съел занавеску").waitFor();
  expect(page.url()).toMatch(/\/chats\/[^/]+#msg-/);
  await page.keyboard.type("Бедная занавеска");
  await page.keyboard.press("Enter");
  await message(page, "Бедная занавеска").waitFor();
  // A hand that writes needn't leave the field to search on.
  await page.keyboard.press("Control+k");
  await page.getByText("В чате Кира").waitFor();

  // What fills the whole page makes room for the search, which now begins in the open chat.
  await field.press("Escape");
  await field.waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Развернуть чат" }).press("Enter");
  await page.getByRole("button", { name: "Поиск", exact: true }).waitFor({ state: "hidden" });
  await page.keyboard.press("Control+k");
  await page.getByText("В чате Кира").waitFor();
  await page.getByRole("button", { name: "кот съел", exact: true }).waitFor();
  await page.keyboard.type("команда");
  await page.getByText("По запросу «команда» ничего не нашлось").waitFor();
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Backspace");
  await page.keyboard.type("команда");
  await page
    .getByRole("group", { name: /^Чаты, / })
    .getByRole("option")
    .first()
    .waitFor();
  await page.keyboard.press("Escape");
  await field.waitFor({ state: "detached" });
  await page.getByRole("main").locator(":focus").waitFor();

  // Out of the search first, then out of the chat that it has led to.
  await page.keyboard.press("Control+k");
  await field.waitFor();
  await page.getByRole("textbox", { name: "Текст сообщения" }).press("Escape");
  await field.waitFor({ state: "detached" });
  expect(page.url()).toMatch(/\/chats\//);
  await page.keyboard.press("Escape");
  await page.waitForURL((url) => url.pathname === "/");
});

test("who writes while the search is open goes on writing when it closes", async () => {
  const page = await world.open(world.place("boris-chat").path, { user: "owner" });
  const field = page.getByRole("combobox", { name: "Поиск" });
  const composer = page.getByRole("textbox", { name: "Текст сообщения" });
  await expect.poll(() => composer.evaluate((input) => input === document.activeElement)).toBe(true);
  await page.keyboard.press("Escape");
  await composer.waitFor({ state: "detached" });

  // Begun at the row of one chat, it leads to another.
  await page.keyboard.press("Control+k");
  await field.fill("кот съел");
  await page.getByRole("option", { name: /кот съел занавеску/ }).click();
  await message(page, "А у меня кот съел занавеску").waitFor();
  await composer.fill("Бедная занавеска");
  await field.press("Escape");
  await field.waitFor({ state: "detached" });
  await page.keyboard.press("Enter");
  await message(page, "Бедная занавеска").waitFor();

  await composer.fill("И бедный кот");
  await page.getByRole("button", { name: "Поиск", exact: true }).click();
  await page.getByRole("button", { name: "Закрыть поиск" }).click();
  await page.keyboard.press("Enter");
  await message(page, "И бедный кот").waitFor();
});

test("who has gone on from a found message to the end of its chat finds the end after a reload", async () => {
  const post = (count: number, text?: string) =>
    world.service.control("POST", "/messages", { thread: "team", user: "ilya", count, text });
  await post(1, "Ключ от склада у охраны");
  await post(80);
  const page = await world.open("/", { user: "owner" });
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox", { name: "Поиск" }).fill("ключ от склада");
  await page.getByRole("option", { name: /у охраны Команда$/ }).click();
  const found = message(page, "Ключ от склада");
  await found.waitFor();
  await page.reload();
  await found.waitFor();
  await page.getByRole("button", { name: /^Прокрутить к \d+ нов/ }).click();
  await write(page, "Забрала");
  await page.waitForURL(({ hash }) => hash === "");
  // What isn't read by then is where the chat opens.
  await expect.poll(() => countUnread(world, "team")).toBe(0);
  await page.reload();
  await message(page, "Забрала").waitFor();
  expect(await found.count()).toBe(0);
});

test("an answer below a found message ends the way to it", async () => {
  const post = (text: string) =>
    world.service.control("POST", "/messages", { thread: "team", user: "ilya", text });
  await post("Пароль на двери переговорной");
  await post("Не потеряйте");
  const page = await world.open("/", { user: "owner" });
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox", { name: "Поиск" }).fill("пароль на двери");
  await page.getByRole("option", { name: /переговорной/ }).click();
  await page.waitForURL(({ hash }) => hash !== "");
  await write(page, "Спасибо");
  await page.waitForURL(({ hash }) => hash === "");
});

test("on a phone what was found is still there on the way back", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await page.getByRole("link", { name: "Поиск" }).tap();
  const field = page.getByRole("searchbox", { name: "Поиск" });
  await field.fill("кот съел");
  await field.press("Enter");
  const hit = page.getByRole("button", { name: /кот съел занавеску/ });
  await hit.waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await hit.tap();
  await message(page, "А у меня кот съел занавеску").waitFor();
  await page.goBack();
  await hit.waitFor();

  await hit.tap();
  await message(page, "А у меня кот съел занавеску").waitFor();
  await page.reload();
  await page.getByRole("button", { name: "Результаты поиска" }).tap();
  await hit.waitFor();

  await page.getByRole("button", { name: "Файлы", exact: true }).tap();
  await page.getByText("Ничего не найдено").waitFor();
  await page.getByRole("button", { name: "Очистить" }).tap();
  await page.getByRole("button", { name: "кот съел" }).waitFor();
  expect(await field.evaluate((input) => input === document.activeElement)).toBe(true);

  // Turned on its side the phone has the wide layout, and the search goes on there.
  await field.fill("кот съел");
  await page.setViewportSize({ width: PHONE.height, height: PHONE.width });
  await page.getByRole("option", { name: /кот съел занавеску/ }).tap();
  const composer = await page.getByRole("textbox", { name: "Текст сообщения" }).elementHandle();
  await page.setViewportSize(PHONE);
  await page.getByRole("button", { name: "К списку чатов" }).waitFor();
  expect(await composer?.isVisible()).toBe(true);
  // Whoever writes meanwhile goes on writing.
  await composer?.focus();
  await page.setViewportSize({ width: PHONE.height, height: PHONE.width });
  await page.getByRole("button", { name: "Поиск", exact: true }).waitFor();
  await page.keyboard.type("мур");
  expect(await composer?.inputValue()).toBe("мур");
});

test("a phone lists everything that was found, also one kind alone", async () => {
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", count: 24, text: "Меню" });
  const page = await world.open("/search", {
    user: "owner",
    viewport: PHONE,
    hasTouch: true,
    isMobile: true,
  });
  await page.getByRole("searchbox", { name: "Поиск" }).fill("меню");
  const kind = (name: string) => page.getByRole("region", { name, exact: true });
  const messages = kind("Сообщения").getByRole("button", { name: /меню/i });
  await kind("Файлы").getByRole("button").first().waitFor();
  expect(await page.getByRole("heading", { name: "Чаты", exact: true }).count()).toBe(1);

  const chip = page.getByRole("button", { name: "Сообщения", exact: true });
  await chip.tap();
  await kind("Файлы").waitFor({ state: "detached" });
  await messages.first().waitFor();
  await chip.tap();
  await kind("Файлы").waitFor();

  const all = kind("Сообщения").getByRole("button", { name: /^Показать все/ });
  const total = Number((await all.innerText()).match(/\d+/)?.[0]);
  expect(total).toBeGreaterThanOrEqual(24);
  await all.tap();
  await kind("Файлы").waitFor({ state: "detached" });
  await expect
    .poll(async () => {
      await messages.last().scrollIntoViewIfNeeded();
      return kind("Сообщения").getByRole("button").count();
    })
    .toBe(total);
  await messages.last().tap();
  await page.getByRole("button", { name: "Результаты поиска" }).tap();
  await messages.first().waitFor();
  expect(await kind("Файлы").count()).toBe(0);
});

test.each(["/profile/appearance", "/billing"])("the search opens from %s too", async (path) => {
  const page = await world.open(path, { user: "owner" });
  await page.getByRole("button", { name: /^Внешний вид/ }).waitFor();
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox", { name: "Поиск" }).waitFor();
  expect(pathOf(page)).toBe("/");
});
