import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

/** Here the details stand beside the chat. */
const VERY_WIDE = { width: 1920, height: 900 };

const world = await openJourneyWorld();

const section = (page: Page) => page.getByRole("region", { name: "Связи" });
const graph = (page: Page) => page.getByRole("dialog", { name: "Граф связей" });
const row = (page: Page, name: string) => section(page).getByRole("listitem").filter({ hasText: name });

test("a relation added in one browser shows in the other's graph, leads there, and goes again", async () => {
  const { path } = world.place("related");
  const open = (user: string) => world.open(path, { user, viewport: VERY_WIDE });
  const [anna, timur] = await Promise.all([open("owner"), open("timur")]);
  await section(timur).getByRole("button", { name: "Граф связей" }).click();
  const places = graph(timur).getByRole("listitem");
  await expect.poll(() => places.count()).toBe(4);
  // He isn't in that group.
  expect(await places.getByRole("button", { name: "Нет доступа" }).isEnabled()).toBe(false);
  await expect.poll(() => findBarriers(timur)).toEqual([]);

  const add = section(anna).getByRole("button", { name: "Добавить связь" });
  await add.click();
  await anna.getByRole("option", { name: "Разработка" }).click();
  await anna.getByPlaceholder("Найти чат...").fill("галерея");
  await anna.getByRole("option", { name: "Галерея сообщений" }).click();
  await row(anna, "Галерея сообщений").waitFor();

  // On the canvas, which makes room for it.
  await graph(timur).locator(".react-flow").getByText("Галерея сообщений").click();
  await graph(timur).waitFor({ state: "detached" });
  await expect.poll(() => timur.url()).toContain(world.place("gallery").id);
  await row(timur, "Новый принтер для кухни").waitFor();

  await add.click();
  await anna.getByRole("button", { name: "Создать новый чат" }).click();
  await anna.getByRole("combobox", { name: "Выберите команду" }).click();
  await anna.getByRole("option", { name: "Разработка" }).click();
  await anna.getByRole("textbox", { name: "Название чата" }).last().fill("Бумага для принтера");
  await anna.keyboard.press("Enter");
  await row(anna, "Бумага для принтера").waitFor();

  await row(anna, "Галерея сообщений").hover();
  await row(anna, "Галерея сообщений").getByRole("button", { name: "Удалить связь" }).click();
  await row(timur, "Новый принтер для кухни").waitFor({ state: "detached" });
});

test("copies of what is said in a related chat lead there, and can be hidden", async () => {
  const page = await world.open(world.place("dev-2").path, { user: "owner", viewport: VERY_WIDE });
  const copy = message(page, "Драйвер готов.");
  await copy.waitFor();
  await row(page, "Новый принтер для кухни").hover();
  await row(page, "Новый принтер для кухни")
    .getByRole("button", { name: "Скрыть копии из этой связи" })
    .click();
  await copy.waitFor({ state: "detached" });
  await row(page, "Новый принтер для кухни")
    .getByRole("button", { name: "Показать копии из этой связи" })
    .click();
  await page.getByRole("log").getByRole("button", { name: "Новый принтер для кухни" }).click();
  await expect.poll(() => page.url()).toContain(world.place("related").id);

  // A mention holds nothing but the id, and this one is of a group.
  const lunch = world.place("plain");
  await row(page, "Обеды").waitFor();
  await field(page).fill(`Спросим тут: [[thread:${lunch.id}]]`);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Открыть связь Обеды" }).click();
  await expect.poll(() => new URL(page.url()).pathname).toBe(lunch.path);
});

test("on a phone the graph comes up from below", async () => {
  const page = await world.open(world.place("related").path, {
    user: "owner",
    viewport: PHONE,
    colorScheme: "dark",
  });
  await page.getByRole("button", { name: "Открыть детали чата" }).click();
  await row(page, "Обеды").waitFor();
  await section(page).getByRole("button", { name: "Граф связей" }).click();
  const lunch = graph(page).locator(".react-flow").getByText("Обеды");
  await lunch.waitFor();
  await lunch.click();
  await expect.poll(() => page.url()).toContain(world.place("plain").id);
});
