import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { message, sidebarRow } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE, type TestWorld, WIDE } from "./world.ts";

const world = await openJourneyWorld();

const column = (page: Page, name: string) => page.getByRole("region", { name, exact: true });
const card = (place: Page | Locator, title: string) => place.getByRole("listitem").filter({ hasText: title });
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent);
const countOf = async (place: Locator) => Number(await place.locator("header span").last().textContent());

async function openBoard(stream: string, options: Parameters<TestWorld["open"]>[1] = {}) {
  const page = await world.open(world.place(stream).path, { user: "owner", ...options });
  await page.getByRole("button", { name: "Канбан" }).click();
  await column(page, "Новые").getByRole("listitem").first().waitFor();
  return page;
}

async function drag(page: Page, from: Locator, to: Locator) {
  await from.hover({ position: { x: 40, y: 20 } });
  await page.mouse.down();
  // The board may still scroll, and nobody lets go before the column takes the card.
  const isTaken = page.getByText(`над колонкой «${await to.getAttribute("aria-label")}»`);
  await expect
    .poll(async () => {
      const { x, y, width } = (await to.boundingBox()) ?? { x: 0, y: 0, width: 0 };
      await page.mouse.move(x + width * 0.8, y + 200, { steps: 4 });
      return isTaken.count();
    })
    .toBe(1);
  await page.mouse.up();
}

/** As somebody else does it, in another client. */
const asAdmin = (method: string, path = "", body?: Record<string, unknown>): Promise<unknown> =>
  world.service.control(method, `/as/admin/client-api/streams/${world.place("dev").id}${path}`, body);

interface Stream {
  statuses: { id: number; name: string }[];
}

async function statusOf(title: string) {
  const { threads } = (await asAdmin("GET", "/threads?limit=200")) as {
    threads: { id: string; title: string; status: { name: string } | null }[];
  };
  const thread = threads.find((other) => other.title === title);
  return { id: thread?.id, status: thread?.status?.name };
}

test("a card is moved by mouse and by keyboard, goes back when the service refuses, and follows others", async () => {
  const page = await openBoard("dev");
  const [fresh, doing] = [column(page, "Новые"), column(page, "В работе")];
  const before = await countOf(doing);

  const title = "Тёмная тема кабинета";
  const placeBefore = await doing.boundingBox();
  await drag(page, card(fresh, title), doing);
  expect(await doing.boundingBox()).toEqual(placeBefore);
  await expect.poll(() => countOf(doing)).toBe(before + 1);
  expect(await card(fresh, title).count()).toBe(0);
  await expect.poll(async () => (await statusOf(title)).status).toBe("В работе");
  await page.reload();
  await expect.poll(() => countOf(doing)).toBe(before + 1);

  const other = "Чаевые курьеру";
  await page.getByRole("button", { name: other }).focus();
  await page.keyboard.press("Space");
  await page.getByText(`Чат «${other}» над колонкой «Новые»`).waitFor({ state: "attached" });
  await page.keyboard.press("ArrowRight");
  await page.getByText(`Чат «${other}» над колонкой «В работе»`).waitFor({ state: "attached" });
  await page.keyboard.press("Space");
  await expect.poll(async () => (await statusOf(other)).status).toBe("В работе");
  await expect.poll(() => countOf(doing)).toBe(before + 2);
  await expect.poll(() => focused(page)).toBe(other);
  expect(page.url()).not.toContain("/chats/");

  const refused = "Правила возврата";
  await world.service.control("POST", "/rules", {
    method: "PATCH",
    path: "/client-api/**",
    status: 403,
    error_code: "ACCESS_DENIED",
    delay_ms: 500,
  });
  await drag(page, card(fresh, refused), doing);
  await card(fresh, refused).waitFor({ state: "detached" });
  await page.getByText("Не удалось обновить статус чата").waitFor();
  await card(fresh, refused).waitFor();
  expect(await countOf(doing)).toBe(before + 2);

  const { id } = await statusOf(refused);
  const { statuses } = (await asAdmin("GET")) as Stream;
  const status = statuses.find(({ name }) => name === "В работе");
  await asAdmin("PATCH", `/threads/${id}`, { status_id: status?.id });
  await card(fresh, refused).waitFor({ state: "detached" });
  await expect.poll(() => countOf(doing)).toBe(before + 3);

  // Nobody tells a page of a board that it doesn't show.
  await sidebarRow(page, "Весь офис").click();
  await message(page, "Начинаем в 17:00").waitFor();
  const checked = { name: "На проверке", color: "#5B8DEF" };
  const changed = (await asAdmin("PATCH", "", { statuses: [...statuses, checked] })) as Stream;
  await asAdmin("PATCH", `/threads/${id}`, { status_id: changed.statuses.at(-1)?.id });
  await page.goBack();
  await card(column(page, checked.name), refused).waitFor();
});

test("a card that is dropped without a line stays there, and gets its last status when the line is back", async () => {
  const page = await openBoard("dev");
  const [title, other] = ["Тёмная тема кабинета", "Чаевые курьеру"];
  const checked = column(page, "Проверка");
  const sent: unknown[] = [];
  page.on("request", (request) => request.method() === "PATCH" && sent.push(request.postDataJSON()));
  const { y = 0 } = (await checked.boundingBox()) ?? {};
  await page.context().setOffline(true);
  // The banner takes some of the board's place.
  await expect.poll(async () => (await checked.boundingBox())?.y).toBeGreaterThan(y);
  await drag(page, card(column(page, "Новые"), title), column(page, "В работе"));
  await card(column(page, "В работе"), title).getByRole("button", { name: title }).focus();
  await page.keyboard.press("Space");
  await page.getByText(`Чат «${title}» над колонкой «В работе»`).waitFor({ state: "attached" });
  await page.keyboard.press("ArrowRight");
  await page.getByText(`Чат «${title}» над колонкой «Проверка»`).waitFor({ state: "attached" });
  await page.keyboard.press("Space");
  // With the focus the board scrolls there.
  await expect.poll(() => focused(page)).toBe(title);
  await card(checked, title).waitFor();
  await drag(page, card(column(page, "Новые"), other), column(page, "В работе"));
  // Also for who has been elsewhere meanwhile.
  await sidebarRow(page, "Весь офис").click();
  await checked.waitFor({ state: "detached" });
  await page.goBack();
  await card(checked, title).waitFor();
  expect(sent).toEqual([]);
  await page.context().setOffline(false);
  await expect.poll(async () => (await statusOf(title)).status).toBe("Проверка");
  await expect.poll(async () => (await statusOf(other)).status).toBe("В работе");
  await expect.poll(() => sent.length).toBe(2);
  await card(checked, title).waitFor();
  expect(await page.getByText("Не удалось").count()).toBe(0);
});

test("on a wide touch screen a card that is held moves with the finger, or opens its menu", async () => {
  const page = await openBoard("dev", { hasTouch: true });
  const [fresh, doing] = [column(page, "Новые"), column(page, "В работе")];
  const title = "Тёмная тема кабинета";
  const screen = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints });
  const hold = async (at = 60) => {
    const { x = 0, y = 0 } = (await card(fresh, title).boundingBox()) ?? {};
    const finger = { x: x + at, y: y + 20 };
    await touch("touchStart", finger);
    // It has risen.
    await page.getByRole("article").filter({ hasText: title }).nth(1).waitFor();
    return finger;
  };
  // At the edge, where a drag scrolls the board.
  await fresh.evaluate((column) => column.scrollIntoView({ inline: "start" }));
  const edge = await fresh.boundingBox();
  const finger = await hold(20);
  // It is never quite still, which an iPad tells the page and this browser doesn't.
  await card(fresh, title)
    .getByText(title, { exact: true })
    .evaluate((target, { x, y }) => {
      const touches = [new Touch({ identifier: 0, target, clientX: x - 2, clientY: y })];
      target.dispatchEvent(new TouchEvent("touchmove", { touches, bubbles: true, cancelable: true }));
    }, finger);
  await page.waitForTimeout(500);
  expect(await fresh.boundingBox()).toEqual(edge);
  await touch("touchEnd");
  await page.getByRole("menuitem", { name: "Копировать ссылку" }).waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("menu").waitFor({ state: "detached" });

  await hold();
  const { x = 0, y = 0 } = (await doing.boundingBox()) ?? {};
  for (const step of [100, 150, 200]) await touch("touchMove", { x: x + step, y: y + 200 });
  await page.getByText(`Чат «${title}» над колонкой «В работе»`).waitFor({ state: "attached" });
  await touch("touchEnd");
  await expect.poll(async () => (await statusOf(title)).status).toBe("В работе");
  expect(await page.getByRole("menu").count()).toBe(0);
});

test("a board of 300 chats loads on as one scrolls, in the order one chose", async () => {
  const page = await openBoard("support");
  await page.getByRole("button", { name: "Сортировка чатов" }).click();
  await page.getByRole("menuitemradio", { name: "По названию" }).click();
  await page.getByRole("menuitemradio", { name: "По возр." }).click();
  await page.keyboard.press("Escape");
  const sections = page.getByRole("region").filter({ has: page.getByRole("heading", { level: 2 }) });
  const counts = await Promise.all((await sections.all()).map(countOf));
  const longest = sections.nth(counts.indexOf(Math.max(...counts)));
  const count = Math.max(...counts);
  await longest.getByRole("listitem").first().hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 5000);
      return longest.getByRole("listitem").last().getAttribute("aria-posinset");
    })
    .toBe(String(count));
  expect(await longest.getByRole("listitem").count()).toBeLessThan(40);
});

test("a saved filter still narrows the board after a reload, and on a phone", async () => {
  const page = await openBoard("dev", { viewport: WIDE });
  const fresh = column(page, "Новые");
  const total = await countOf(fresh);
  const funnel = page.getByRole("button", { name: "Фильтры чатов" });
  await funnel.click();
  const panel = page.getByRole("dialog", { name: "Фильтры" });
  await panel.getByRole("button", { name: "Добавить фильтр" }).click();
  await page.getByRole("button", { name: "Ответственный" }).click();
  await page.getByRole("option", { name: "Ольга" }).click();
  await page.getByRole("button", { name: "Применить 1" }).click();
  await panel.getByText("Ответственный: Ольга").waitFor();
  await expect.poll(() => countOf(fresh)).toBeLessThan(total);
  const narrowed = await countOf(fresh);
  expect(narrowed).toBeGreaterThan(0);

  await panel.getByRole("button", { name: "Сохранить как фильтр" }).click();
  await page.getByRole("textbox", { name: "Название фильтра" }).fill("Задачи Анны");
  await page.keyboard.press("Enter");
  await panel.getByText("Фильтр с таким названием уже есть").waitFor();
  await page.getByRole("textbox", { name: "Название фильтра" }).fill("Задачи Ольги");
  await page.keyboard.press("Enter");
  const saved = panel.getByRole("button", { name: "Задачи Ольги", exact: true });
  await expect.poll(() => saved.getAttribute("aria-pressed")).toBe("true");
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await panel.getByRole("button", { name: "Сбросить" }).click();
  await expect.poll(() => countOf(fresh)).toBe(total);
  await saved.click();
  await expect.poll(() => countOf(fresh)).toBe(narrowed);

  await page.reload();
  await expect.poll(() => countOf(fresh)).toBe(narrowed);
  expect(await funnel.textContent()).toBe("1");

  await page.setViewportSize(PHONE);
  await funnel.click();
  const sheet = page.getByRole("dialog", { name: "Фильтры" });
  await sheet.getByRole("button", { name: "Добавить условие" }).click();
  await sheet.getByRole("checkbox", { name: "Новые" }).click();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await sheet.getByRole("button", { name: `Применить — ${narrowed} чат` }).click();
  await sheet.waitFor({ state: "detached" });
  await expect.poll(() => funnel.textContent()).toBe("2");

  await funnel.click();
  await sheet.getByRole("button", { name: "Добавить условие" }).click();
  await sheet.getByRole("button", { name: "Тег", exact: true }).click();
  await sheet.getByRole("textbox", { name: "Тег" }).fill("срочно");
  await sheet.getByRole("button", { name: "Добавить условие" }).click();
  await sheet.getByText("Тег: срочно").waitFor();
});

test.each(["light", "dark"] as const)(
  "everybody can use the board and the chat over it: %s",
  async (colorScheme) => {
    const page = await openBoard("dev", { colorScheme, viewport: WIDE });
    await expect.poll(() => findBarriers(page)).toEqual([]);
    await page.getByRole("button", { name: "Напоминание о забытом заказе" }).click();
    await page.getByRole("textbox", { name: "Текст сообщения" }).waitFor();
    await expect.poll(() => findBarriers(page)).toEqual([]);
    await page
      .getByRole("complementary", { name: "Чат", exact: true })
      .getByRole("button", { name: "Закрыть" })
      .first()
      .click();
    await page.getByRole("textbox", { name: "Текст сообщения" }).waitFor({ state: "detached" });

    // Where columns have no room, the statuses narrow the list.
    await page.setViewportSize(PHONE);
    await page.getByRole("group", { name: "Статусы" }).waitFor();
    await expect.poll(() => findBarriers(page)).toEqual([]);
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(PHONE.width);
  },
);
