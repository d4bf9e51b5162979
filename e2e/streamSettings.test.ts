import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, pathOf, sidebarRow, streamCard } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PICTURE } from "./picture.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

const hint = (page: Page, title: string) => page.getByRole("status").filter({ hasText: title });
const section = (page: Page, name: string) => page.getByRole("region", { name, exact: true });
const nameField = (page: Page) => page.getByRole("textbox", { name: "Название команды" });
const save = (page: Page) => page.getByRole("button", { name: "Сохранить", exact: true }).click();
const saveBar = (page: Page) => section(page, "Сохранить изменения");

/** As somebody else does it, in another client. */
const asAdmin = (method: string, path = "", body?: Record<string, unknown>): Promise<unknown> =>
  world.service.control(method, `/as/admin/client-api/streams/${world.place("dev").id}${path}`, body);

test("a new stream opens with its picture and statuses, also when the first answer was lost", async () => {
  const page = await world.open("/", { user: "owner" });
  await page.getByRole("button", { name: "Добавить" }).click();
  await page.getByRole("menuitem", { name: "Команда" }).click();
  await nameField(page).and(page.locator(":focus")).waitFor();
  await page.keyboard.type("  Пекарня ");
  await page.locator("input[type=file]").setInputFiles(PICTURE);
  const statuses = section(page, "Статусы");
  await statuses.getByRole("textbox", { name: "Название статуса" }).first().fill("Замес");
  await statuses.getByRole("button", { name: "Удалить статус В работе" }).click();
  await page.getByRole("button", { name: "Удалить", exact: true }).click();
  await page.getByRole("switch", { name: "Публичная команда" }).click();
  await section(page, "Участники").getByRole("button", { name: "Добавить участника" }).click();
  await page.getByRole("option", { name: /Вера/ }).click();
  await page.getByRole("button", { name: "Добавить 1" }).click();
  expect(await findBarriers(page)).toEqual([]);

  await world.service.control("POST", "/rules", {
    method: "POST",
    path: "/client-api/streams",
    lose: true,
    times: 1,
  });
  await save(page);
  await page.getByText("Не удалось создать команду").waitFor();
  await save(page);
  await page.getByRole("heading", { name: "Новая команда" }).waitFor({ state: "detached" });
  expect(pathOf(page)).toMatch(/^\/teams\/[^/]+$/);
  await page.locator("header").getByRole("img", { name: "Пекарня" }).waitFor();
  await page.getByRole("button", { name: "Канбан" }).click();
  await section(page, "Замес").waitFor();
  await section(page, "Готово").waitFor();
  expect(await section(page, "В работе").count()).toBe(0);
});

test("what was chosen for a new stream waits for who looks elsewhere, and a reload asks first", async () => {
  const page = await world.open("/teams/new", { user: "owner" });
  const picture = page.getByRole("img", { name: "Avatar" });
  const stayAtReload = async () => {
    const asked = page.waitForEvent("dialog");
    await page.evaluate(() => void setTimeout(() => location.reload()));
    await (await asked).dismiss();
  };
  await page.locator("input[type=file]").setInputFiles(PICTURE);
  await picture.waitFor();
  await stayAtReload();
  await page.getByRole("button", { name: "Удалить аватарку" }).click();
  await nameField(page).fill("Оранжерея");
  await stayAtReload();
  await page.locator("input[type=file]").setInputFiles(PICTURE);
  await picture.waitFor();

  await page.getByRole("button", { name: "Закрыть", exact: true }).click();
  await nameField(page).waitFor({ state: "detached" });
  await page.goBack();
  await picture.waitFor();
  expect(await nameField(page).inputValue()).toBe("Оранжерея");
});

test("a new stream leaves its maker in the chat that he has opened meanwhile", async () => {
  const page = await world.open("/teams/new", { user: "owner" });
  await nameField(page).fill("Оранжерея");
  await world.service.control("POST", "/rules", { method: "POST", path: "/client-api/streams", hold: true });
  await save(page);
  await sidebarRow(page, "Команда").click();
  await field(page).pressSequentially("Встре");
  const place = pathOf(page);
  await world.service.control("DELETE", "/rules");
  await sidebarRow(page, "Оранжерея").waitFor();
  await page.keyboard.type("тимся");
  expect(await field(page).inputValue()).toBe("Встретимся");
  expect(pathOf(page)).toBe(place);
});

test("the tour leads a newcomer through his first stream to the name of its first chat", async () => {
  await world.service.control("PATCH", "/as/newcomer/client-api/users/newcomer", { name: "Нина" });
  const page = await world.open("/", { user: "newcomer" });
  await hint(page, "Создайте чат").waitFor();
  await page.getByRole("button", { name: "Добавить" }).click();
  await page.getByRole("menuitem", { name: "Команда" }).click();
  await hint(page, "Назовите команду").waitFor();
  await page.goto(`${world.url}/`);
  await page.getByRole("button", { name: "Продолжить" }).click();
  await hint(page, "Назовите команду").waitFor();
  await nameField(page).fill("Моя команда");
  await save(page);
  await hint(page, "Создайте первый чат").waitFor();
  await page.getByRole("button", { name: "Создать", exact: true }).click();
  // The tour's last step is to name the chat, and ends with that.
  await page.getByRole("textbox", { name: "Название чата" }).fill("Первое дело");
  await page.getByRole("button", { name: "Создать чат" }).click();
  await field(page).waitFor();
  await page.getByText(/^Шаг \d/).waitFor({ state: "detached" });
  await page.goto(`${world.url}/`);
  await sidebarRow(page, "Моя команда").waitFor();
  expect(await page.getByRole("button", { name: "Продолжить" }).count()).toBe(0);
});

test("what is typed into the settings outlives what others do, and goes out with one save", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  await page.getByRole("button", { name: "Настройки команды" }).click();
  await nameField(page).fill("Разработка и покой");
  expect(await findBarriers(page)).toEqual([]);
  const { statuses } = (await asAdmin("GET")) as { statuses: object[] };
  await asAdmin("PATCH", "", {
    description: "Другое описание",
    statuses: [...statuses, { name: "Заморожено" }],
  });
  await page.getByRole("button", { name: "Удалить статус Заморожено" }).waitFor();
  await page.getByRole("button", { name: "Добавить статус" }).click();
  await section(page, "Статусы").getByRole("textbox", { name: "Название статуса" }).last().fill("Отложено");
  const handle = section(page, "Статусы").getByRole("button", { name: "Переместить статус" }).last();
  await handle.press("ArrowUp");
  expect(await nameField(page).inputValue()).toBe("Разработка и покой");
  await save(page);
  await saveBar(page).waitFor({ state: "detached" });
  await sidebarRow(page, "Разработка и покой").waitFor();
  const saved = (await asAdmin("GET")) as { statuses: { name: string }[]; description: string };
  expect(saved.description).toBe("Другое описание");
  expect(saved.statuses.slice(-2)).toMatchObject([{ name: "Отложено" }, { name: "Заморожено" }]);
  expect(saved.statuses).toHaveLength(statuses.length + 2);
});

test("a chat that is closed to a member leaves his lists at once when a stream's chats become private", async () => {
  // A chat in which people talk would come first.
  await world.service.control("POST", "/calls/calling", { do: "end" });
  const page = await world.open(world.place("dev").path, { user: "member" });
  const closed = "Корзина теряет позиции после обновления страницы";
  await world.service.control("POST", "/messages", { thread: "dev-1", user: "ilya", text: "Новое" });
  const shown = (where: Page) => () => streamCard(where, "Разработка").getAttribute("aria-label");
  await expect.poll(shown(page)).toBe(closed);
  const elsewhere = await world.open("/", { user: "member" });
  await expect.poll(shown(elsewhere)).toBe(closed);
  await asAdmin("PATCH", "", { is_show_threads_members_only: true });
  await expect.poll(shown(page)).not.toBe(closed);
  await page.getByRole("row").filter({ hasText: closed }).waitFor({ state: "detached" });

  // Only pages of the stream are told.
  await streamCard(elsewhere, "Разработка").press("Enter");
  await expect.poll(shown(elsewhere)).not.toBe(closed);
});

test("on a phone the settings stay in view when the stream is gone", async () => {
  const page = await world.open(world.place("dev").path, {
    user: "owner",
    viewport: PHONE,
    hasTouch: true,
    colorScheme: "dark",
  });
  await page.getByRole("button", { name: "Действия с командой" }).click();
  await page.getByRole("menuitem", { name: "Настройки команды" }).click();
  await page.getByRole("textbox", { name: "Описание" }).fill("Длинный рассказ");
  expect(await findBarriers(page)).toEqual([]);
  await asAdmin("DELETE");
  await page.getByText("Сохранить изменения нельзя").waitFor();
  expect(await page.getByRole("textbox", { name: "Описание" }).inputValue()).toBe("Длинный рассказ");
});

test("the bar that saves leaves in view what is being written", async () => {
  const page = await world.open(`/teams/${world.place("dev").id}/settings`, {
    user: "owner",
    viewport: { width: 1440, height: 700 },
  });
  const description = page.getByRole("textbox", { name: "Описание" });
  await description.focus();
  for (let line = 0; line < 25; line++) await page.keyboard.press("Enter");
  const bar = await saveBar(page).boundingBox();
  const text = await description.boundingBox();
  expect((text?.y ?? 0) + (text?.height ?? 0)).toBeLessThanOrEqual(bar?.y ?? 0);
});
