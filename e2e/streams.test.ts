import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, pathOf, sidebarRow, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { holdFinger } from "./holdFinger.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();

/** In the table; on a phone it is a card. */
const chat = (page: Page, title: string) =>
  page.getByRole("row").or(page.getByRole("listitem")).filter({ hasText: title });
const openChat = (page: Page, title: string) =>
  chat(page, title).getByRole("button", { name: title, exact: true }).click();

/** As somebody else does it, in another client. */
const asAdmin = (
  method: string,
  stream: string,
  path = "",
  body?: Record<string, unknown>,
): Promise<unknown> =>
  world.service.control(method, `/as/admin/client-api/streams/${world.place(stream).id}${path}`, body);

async function findThread(stream: string, isWanted: (title: string) => boolean, order = "") {
  const { threads } = (await asAdmin("GET", stream, `/threads?${order}`)) as {
    threads: { id: string; title: string }[];
  };
  const thread = threads.find(({ title }) => isWanted(title));
  if (!thread) throw new Error(`"${stream}" has no such chat`);
  return thread;
}

test.each([
  ["light", WIDE],
  ["dark", WIDE],
  ["light", PHONE],
  ["dark", PHONE],
] as const)("everybody can use a stream and its chats: %s, %o", async (colorScheme, viewport) => {
  const page = await world.open(world.place("dev").path, { user: "owner", colorScheme, viewport });
  await chat(page, "Общий разговор").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await openChat(page, "Тёмная тема кабинета");
  await message(page, "Тогда нужен кто-то").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(viewport.width);
});

test("who was blocked on a stream's page is there again once the block is lifted", async () => {
  const page = await world.open(world.place("dev").path, { user: "member" });
  await chat(page, "Общий разговор").waitFor();
  await world.service.control("PUT", "/suspend", { user: "member", reason: "Рассылка рекламы" });
  await page.reload();
  const notice = page.getByRole("alertdialog", { name: "Аккаунт заблокирован" });
  await notice.waitFor();
  await world.service.control("PUT", "/suspend", { user: "member" });
  await notice.getByRole("button", { name: "Повторить" }).click();
  await notice.waitFor({ state: "detached" });
  await chat(page, "Общий разговор").waitFor();
});

test("300 chats are sorted by a column, and load on as one scrolls", async () => {
  const page = await world.open(world.place("support").path, { user: "owner" });
  const head = page.getByRole("columnheader", { name: "Название" });
  const rows = page.getByRole("row");
  await head.getByRole("button").click();
  expect(await head.getAttribute("aria-sort")).toBe("ascending");
  const { title } = await findThread("support", () => true, "sort_field=title&sort_type=DESC");
  await rows.nth(1).hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 5000);
      return rows.last().getAttribute("aria-rowindex");
    })
    .toBe("302");
  expect(await rows.last().getByRole("button").first().textContent()).toBe(title);
  expect(await rows.count()).toBeLessThan(60);

  await head.getByRole("button").click();
  await rows.nth(1).getByRole("button", { name: title, exact: true }).waitFor();
  await page.reload();
  await rows.nth(1).getByRole("button", { name: title, exact: true }).waitFor();
});

test("one finds the oldest of 300 chats, answers there, and gives its link to somebody else", async () => {
  const page = await world.open("/", { user: "owner", permissions: ["clipboard-read", "clipboard-write"] });
  await sidebarRow(page, "Поддержка").click();
  await page.getByRole("row").nth(1).waitFor();
  const { id, title } = await findThread("support", () => true, "sort_field=last_message_date&sort_type=ASC");
  await page.getByRole("row").nth(1).hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 5000);
      return page.locator(`[data-thread-id="${id}"]`).count();
    })
    .toBe(1);
  const oldest = page.locator(`[data-thread-id="${id}"]`);
  await oldest.click();
  const place = (await oldest.boundingBox())?.y;
  await page.getByRole("button", { name: "Развернуть чат" }).click();
  await oldest.waitFor({ state: "hidden" });
  await page.getByRole("button", { name: "Свернуть чат" }).click();
  await expect.poll(async () => (await oldest.boundingBox())?.y).toBe(place);
  await write(page, "Это ещё нужно?");
  // Where something was written last, that stands first.
  await page.getByRole("region", { name: "Чаты команды" }).hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, -50_000);
      return page.getByRole("row").nth(1).textContent();
    })
    .toContain("Это ещё нужно?");

  await page.getByRole("row").nth(1).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Копировать ссылку" }).click();
  await page.getByText("Ссылка скопирована").waitFor();
  const link = await page.evaluate(() => navigator.clipboard.readText());
  const other = await world.open(new URL(link).pathname, { user: "admin" });
  await message(other, "Это ещё нужно?").waitFor();
  await other.locator("header").getByText(title, { exact: true }).waitFor();
});

test("the list follows what others do: new messages, statuses, titles, chats that come and go", async () => {
  const permissions = ["clipboard-read", "clipboard-write"];
  const page = await world.open(world.place("dev").path, { user: "owner", permissions });
  await chat(page, "Тёмная тема кабинета").waitFor();
  const { id } = await findThread("dev", (title) => title === "Тёмная тема кабинета");

  let loads = 0;
  page.on("request", (request) => (loads += Number(/\/threads\?.*skip=/.test(request.url()))));
  await world.service.control("POST", "/messages", { thread: id, user: "admin", text: "Нужно решить" });
  await chat(page, "Нужно решить").getByText("1 непрочитанное сообщение").waitFor();
  // In a busy stream every message would load the whole list again.
  await page.waitForTimeout(1000);
  expect(loads).toBe(0);

  const slip = { thread: id, user: "admin", text: "Это не сюда" };
  const { ids } = (await world.service.control("POST", "/messages", slip)) as { ids: string[] };
  await chat(page, slip.text).waitFor();
  await asAdmin("DELETE", "dev", `/threads/${id}/messages/${ids[0]}`);
  await chat(page, "Нужно решить").waitFor();

  await asAdmin("PATCH", "dev", `/threads/${id}`, { title: "Тёмная тема" });
  const { statuses } = (await asAdmin("GET", "dev")) as { statuses: { id: number; name: string }[] };
  const status = statuses.find(({ name }) => name === "Проверка");
  await asAdmin("PATCH", "dev", `/threads/${id}`, { status_id: status?.id });
  await chat(page, "Тёмная тема").filter({ hasText: "Проверка" }).waitFor();

  // A chat in which people talk would come first.
  await world.service.control("POST", "/calls/calling", { do: "end" });
  const card = page
    .getByTestId("stack-card-face")
    .filter({ has: page.getByText("Тёмная тема", { exact: true }) });
  await card.waitFor();

  await openChat(page, "Тёмная тема");
  await message(page, "Нужно решить").waitFor();
  await chat(page, "Тёмная тема").getByText("непрочитанное").waitFor({ state: "detached" });
  await field(page).fill("Недописанное");
  await asAdmin("DELETE", "dev", `/threads/${id}`);
  await chat(page, "Тёмная тема").waitFor({ state: "detached" });
  await card.waitFor({ state: "detached" });
  await page.getByText("Чат недоступен").waitFor();
  await page.getByRole("button", { name: "Копировать", exact: true }).click();
  await page.getByText("Скопировано").waitFor();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe("Недописанное");
});

test("a chat that is opened by its link has its row in view, and another order begins at its top", async () => {
  const { id } = await findThread("dev", () => true, "sort_field=last_message_date&sort_type=ASC");
  const page = await world.open(`/teams/${world.place("dev").id}/chats/${id}`, { user: "owner" });
  const row = page.locator(`[data-thread-id="${id}"]`);
  await row.waitFor();
  expect(await page.locator('[aria-rowindex="2"]').count()).toBe(0);
  await page.getByRole("button", { name: "Название" }).click();
  await page.locator('[aria-rowindex="2"]').waitFor();
});

test("an open chat stays as it is while its stream takes another form, with its place there marked", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  const show = (form: string) => page.getByRole("button", { name: form, exact: true }).click();
  await openChat(page, "Тёмная тема кабинета");
  const marked = page.locator("[aria-current=true]").filter({ hasText: "Тёмная тема кабинета" });
  await marked.waitFor();
  const composer = await field(page).elementHandle();
  const chats = await page.getByRole("region", { name: "Чаты команды" }).boundingBox();
  const pane = await page.getByRole("complementary", { name: "Чат", exact: true }).boundingBox();
  expect(pane).toMatchObject({ x: (chats?.x ?? 0) + (chats?.width ?? 0), y: 0 });

  await show("Канбан");
  await page.getByRole("region", { name: "Новые" }).locator(marked).waitFor();
  expect(await field(page).evaluate((now, before) => now === before, composer)).toBe(true);

  await show("Описание");
  await page.getByRole("heading", { name: /^Участники/ }).waitFor();
  await asAdmin("PATCH", "dev", "", { description: "Печём **быстрее**" });
  await page.getByRole("strong").getByText("быстрее").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await page.goBack();
  await field(page).waitFor();
  await marked.waitFor();
});

test("a stream keeps its name in sight while its description is on its way", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  await page.getByRole("button", { name: "Описание", exact: true }).click();
  const people = page.getByRole("heading", { name: /^Участники/ });
  await people.waitFor();
  await page.addInitScript(() => {
    const names = new Set<string | null | undefined>();
    new MutationObserver(() => {
      const waiting = document.querySelector("[aria-label='Загрузка описания']");
      if (waiting) names.add(waiting.querySelector("p")?.textContent);
    }).observe(document, { childList: true, subtree: true });
    Object.assign(window, { readNames: () => [...names] });
  });
  await page.reload();
  await people.waitFor();
  expect(await page.evaluate("readNames()")).toEqual(["Разработка"]);
});

test("a chat that is taken out of the stream is followed, with what was being typed", async () => {
  const { id } = await findThread("dev", (title) => title === "Тёмная тема кабинета");
  await asAdmin("POST", "dev", `/threads/${id}/streams`, { stream_id: world.place("support").id });
  const page = await world.open(`/teams/${world.place("dev").id}/chats/${id}`, { user: "owner" });
  await field(page).fill("Недописанное");
  await asAdmin("DELETE", "dev", `/threads/${id}/streams/${world.place("dev").id}`);
  await page.getByText("Чат убрали из команды «Разработка». Сообщение теперь увидит").waitFor();
  await expect.poll(() => page.url()).toContain(`/teams/${world.place("support").id}/`);
  expect(await field(page).inputValue()).toBe("Недописанное");
});

test("a chat that a colleague moves to another team is followed there, and found at its old address", async () => {
  const { id } = await findThread("dev", (title) => title === "Тёмная тема кабинета");
  const old = `/teams/${world.place("dev").id}/chats/${id}`;
  const page = await world.open(old, { user: "owner" });
  await field(page).fill("Недописанное");
  const support = world.place("support").id;
  const { statuses } = (await asAdmin("GET", "support")) as { statuses: { id: number }[] };
  await asAdmin("PUT", "dev", "/threads", {
    filter: { stream_id: world.place("dev").id, thread_id: id },
    migrate_to: { stream_id: support, status_id: statuses[0]?.id },
  });
  await page.getByText("Сообщение теперь увидит команда «Поддержка»").waitFor();
  await expect.poll(() => pathOf(page)).toBe(`/teams/${support}/chats/${id}`);
  expect(await field(page).inputValue()).toBe("Недописанное");

  await page.goto(world.url + old);
  await expect.poll(() => pathOf(page)).toBe(`/teams/${support}/chats/${id}`);
  await field(page).waitFor();
});

test("on a phone one goes from the stream into a chat, back to its place, and to another stream", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await sidebarRow(page, "Разработка").tap();
  const row = chat(page, "Фотографии выпечки");
  const title = row.getByRole("button");
  await title.scrollIntoViewIfNeeded();
  const place = await row.boundingBox();
  await title.tap();
  await field(page).waitFor();
  await page.getByRole("button", { name: "Назад" }).tap();
  await expect.poll(async () => (await row.boundingBox())?.y).toBeCloseTo(place?.y ?? -1, -1);
  const other = page.getByRole("menuitemradio", { name: /Поддержка/ });
  await page.getByRole("button", { name: "Разработка" }).tap();
  await other.waitFor();
  await page.evaluate(() => history.back());
  await other.waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Разработка" }).tap();
  await other.tap();
  await page.getByRole("button", { name: "Все 301" }).waitFor();
  await page.getByRole("button", { name: "Назад" }).tap();
  await sidebarRow(page, "Поддержка").waitFor();
});

test("on a phone a long press on a chat's card pins it, and deletes it", async () => {
  const page = await world.open(world.place("dev").path, {
    user: "owner",
    viewport: PHONE,
    hasTouch: true,
    isMobile: true,
  });
  const card = chat(page, "Корзина теряет позиции");
  const choose = async (action: string) => {
    await holdFinger(card, page.getByRole("menu"));
    await page.getByRole("menuitem", { name: action }).tap();
  };
  await choose("Закрепить");
  await card.getByRole("img", { name: "Закреплён" }).waitFor();
  // The service puts it above those that were pinned before.
  await expect.poll(() => card.getAttribute("aria-posinset")).toBe("1");
  await choose("Удалить");
  await card.waitFor({ state: "detached" });
  expect(pathOf(page)).toBe(`/teams/${world.place("dev").id}`);
});

test("a phone tells what a stream is for, and who is in it", async () => {
  const { path } = world.place("dev");
  const phone = await world.open(path, { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await phone.getByRole("button", { name: "Действия с командой" }).tap();
  await phone.getByRole("menuitem", { name: "Описание и участники" }).tap();
  const sheet = phone.getByRole("dialog", { name: "Описание и участники" });
  await sheet.getByRole("heading", { name: /^Участники/ }).waitFor();
  await expect.poll(() => findBarriers(phone)).toEqual([]);
  await sheet.getByRole("button", { name: "Открыть карточку пользователя Кира" }).tap();
  await phone.getByRole("button", { name: "Написать" }).waitFor();
});

test("a stream that is muted says so in every window, and its header folds where there is little room", async () => {
  const { path } = world.place("dev");
  const [page, phone] = await Promise.all([
    world.open(path, { user: "owner", viewport: WIDE }),
    world.open(path, { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true }),
  ]);
  const menu = page.getByRole("dialog", { name: "Команда «Разработка»" });
  await page.getByRole("button", { name: "Команда «Разработка»" }).click();
  await menu.getByRole("radio", { name: "Только упоминания" }).click();
  await menu.getByRole("img", { name: "Уведомления: только упоминания" }).waitFor();
  await menu.getByRole("button", { name: "Без звука" }).click();
  await page.getByRole("button", { name: "На 1 час" }).click();
  await menu.getByRole("button", { name: "Без звука до" }).waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await menu.getByRole("button", { name: "Свернуть меню команды" }).click();

  await phone.getByRole("img", { name: "Без звука до" }).waitFor();
  await phone.getByRole("button", { name: "Действия с командой" }).tap();
  await phone.getByRole("menuitem", { name: "Уведомления" }).tap();
  await phone.getByRole("radio", { name: "Только упоминания", checked: true }).waitFor();
  await expect.poll(() => findBarriers(phone)).toEqual([]);
  await phone.getByRole("button", { name: "Без звука" }).tap();
  await phone.getByRole("button", { name: "Включить звук" }).tap();
  await page.locator("header").getByRole("img", { name: "Уведомления: только упоминания" }).waitFor();

  await page.setViewportSize({ ...WIDE, width: 840 });
  await page.getByRole("button", { name: "Ещё", exact: true }).click();
  await page.getByRole("menuitem", { name: "Развернуть команду" }).click();
  await page.getByRole("button", { name: "Свернуть команду" }).waitFor();
});

test("an answer to a guest reaches him after a reload too, and a remark about him doesn't", async () => {
  const room = `/teams/${world.place("design").id}/chats/${world.place("guestroom").id}`;
  const guest = await world.open(room, { user: "guest" });
  await write(guest, "Какого цвета фон?");
  const page = await world.open(room, { user: "owner" });
  const audience = page.getByTestId("composer-audience-switch");
  const answerGuest = async () => {
    await message(page, "Какого цвета фон?").first().click({ button: "right" });
    await page.getByRole("menuitem", { name: "Ответить", exact: true }).click();
    await audience.getByText("Всем").waitFor();
  };
  const answerAfterReload = async (text: string, isForGuest: boolean) => {
    await answerGuest();
    if (!isForGuest) await audience.click();
    await field(page).fill(text);
    await page.reload();
    await page.getByTestId("composer").getByText("Какого цвета фон?").waitFor();
    await audience.waitFor();
    await field(page).press("Enter");
    await message(page, text).waitFor();
  };
  await answerAfterReload("Он ещё не решил", false);
  await message(page, "Он ещё не решил").getByText("Видно только команде").waitFor();
  await answerGuest();
  await field(page).press("Escape");
  await write(page, "Скидку ему не дадим");
  await answerAfterReload("Синего", true);
  await message(guest, "Синего").waitFor();
  expect(await message(guest, "Он ещё не решил").count()).toBe(0);
  expect(await message(guest, "Скидку ему не дадим").count()).toBe(0);
});

test("a guest has his one chat, and nothing of the stream around it", async () => {
  const page = await world.open("/", { user: "guest" });
  await sidebarRow(page, "Вывеска для ярмарки").click();
  await write(page, "Набросок готов");
  expect(await page.getByRole("region", { name: "Чаты команды" }).count()).toBe(0);
  // Under a stream where it does not stand, the chat is found all the same.
  await page.goto(`${world.url}/teams/${world.place("dev").id}/chats/${world.place("guestroom").id}`);
  await message(page, "Набросок готов").waitFor();
  expect(page.url()).toContain(world.place("design").id);
  await page.goto(`${world.url}/teams/${world.place("dev").id}`);
  await page.getByText("У вас нет доступа").waitFor();

  // An administrator may open any stream, and learns only from the service that this one is closed.
  const owner = await world.open(`/teams/${world.place("kitchen").id}`, { user: "owner" });
  await owner.getByText("У вас нет доступа").waitFor();
  await owner.getByRole("button", { name: "Назад" }).click();
  await owner.getByRole("button", { name: "Новая папка" }).waitFor();
});
