import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, sidebarRow, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PICTURE } from "./picture.ts";
import { withTimeToUndo } from "./withTimeToUndo.ts";
import { PHONE, WIDE } from "./world.ts";

/** Here the details stand beside the chat. */
const VERY_WIDE = { width: 1600, height: 900 };

const world = await openJourneyWorld();

const open = (user: string, key: string, viewport = VERY_WIDE) =>
  world.open(world.place(key).path, { user, viewport });
const details = (page: Page) => page.getByLabel("Детали чата", { exact: true });
const openDetails = (page: Page) => page.getByRole("button", { name: "Открыть детали чата" }).click();
const member = (page: Page, name: string) =>
  page.getByRole("region", { name: "Участники" }).getByRole("listitem").filter({ hasText: name });

test.each([
  ["light", WIDE],
  ["dark", VERY_WIDE],
  ["light", PHONE],
  ["dark", PHONE],
] as const)("everybody can read the details of a chat: %s, %o", async (colorScheme, viewport) => {
  const page = await world.open(world.place("team").path, { user: "owner", colorScheme, viewport });
  if (viewport !== VERY_WIDE) await openDetails(page);
  await member(page, "Вера").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(viewport.width);
});

test("somebody is asked into a group, made its admin and taken out again, and the group gets a new name", async () => {
  const [anna, vera] = await Promise.all([open("owner", "team", WIDE), open("member", "team")]);
  await openDetails(anna);
  const add = anna.getByRole("button", { name: "Добавить участника" });
  await add.click();
  await anna.getByPlaceholder("Поиск...").fill("Ольга");
  await anna.getByRole("option", { name: "Ольга" }).click();
  // Olga stays ticked while somebody else is looked for.
  await anna.getByPlaceholder("Поиск...").fill("Лев");
  await anna.getByRole("option", { name: "Ольга" }).waitFor({ state: "detached" });
  // Beside the list and the details: both would close, and forget her.
  await anna.getByRole("log").click({ position: { x: 9, y: 99 } });
  await anna
    .getByRole("dialog", { name: "Пригласить в чат" })
    .getByRole("button", { name: "Пригласить" })
    .click();
  await member(vera, "Ольга").waitFor();
  // The details lie over the field, where one would write without seeing it.
  await add.and(anna.locator(":focus")).waitFor();

  // Olga's picture isn't all that opens her card.
  await member(anna, "Ольга").click();
  await anna.getByRole("button", { name: "Написать" }).waitFor();
  // Before the focus is in the card, the details hear the key too.
  await anna
    .getByRole("dialog", { name: /Ольга$/ })
    .and(anna.locator(":focus-within"))
    .waitFor();
  await anna.keyboard.press("Escape");

  const act = async (action: string) => {
    await anna.getByRole("button", { name: "Действия с участником Ольга" }).click();
    await anna.getByRole("menuitem", { name: action }).click();
  };
  await act("Назначить админом");
  await member(vera, "Ольга").getByText("админ").waitFor();
  await act("Удалить из чата");
  await member(vera, "Ольга").waitFor({ state: "detached" });
  await member(anna, "Ольга").waitFor({ state: "detached" });
  await anna.getByRole("region", { name: "Участники" }).and(anna.locator(":focus")).waitFor();

  await anna.getByTitle("Изменить название").click();
  await anna.getByRole("textbox", { name: "Название чата" }).fill("Пекарня");
  await withTimeToUndo(anna, async () => {
    await anna.keyboard.press("Enter");
    await vera.locator("header").getByText("Пекарня").waitFor();
    await details(anna).getByRole("button", { name: "Отменить" }).click();
  });
  await vera.locator("header").getByText("Команда").waitFor();
  expect(await vera.getByTitle("Изменить название").count()).toBe(0);
});

test("who takes himself out of a group is asked first, and stands among his other chats then", async () => {
  const page = await open("owner", "plain");
  const takeOut = () => page.getByRole("button", { name: "Удалить участника Анна из чата" }).click();
  const question = page.getByRole("dialog", { name: "Покинуть чат?" });
  await takeOut();
  await question.getByRole("button", { name: "Отмена" }).click();
  await question.waitFor({ state: "detached" });
  await member(page, "Анна").waitFor();
  await takeOut();
  await question.getByRole("button", { name: "Выйти" }).click();
  await page.waitForURL(`${world.url}/`);
  await sidebarRow(page, "Обеды").waitFor({ state: "detached" });
});

test("a group gets a photo, which fills the screen and is replaced from there", async () => {
  const page = await open("owner", "team");
  const about = page.getByRole("region", { name: "О чате" });
  const take = async (button: Locator) => {
    const chooser = page.waitForEvent("filechooser");
    await button.click();
    await (await chooser).setFiles(PICTURE);
    await page.getByRole("button", { name: "Готово" }).click();
  };
  await take(about.getByRole("button", { name: "Добавить фото чата" }));
  await about.getByRole("button", { name: "Развернуть фото чата" }).click();
  const first = await about.locator("img").getAttribute("src");
  await about.getByRole("button", { name: "На весь экран" }).click();
  await take(page.getByRole("dialog", { name: "Команда" }).getByRole("button", { name: "Заменить" }));
  await expect.poll(() => about.locator("img").getAttribute("src")).not.toBe(first);
  await about.getByRole("button", { name: "Свернуть фото чата" }).click();
  await about.getByRole("button", { name: "Сменить фото" }).waitFor();
});

test.each([
  ["Действия с чатом", "Покинуть чат"],
  ["Действия с участником Вера", "Передать владение"],
])("a question about one group is gone in the next: %s, %s", async (menu, action) => {
  const page = await open("owner", "crowd");
  await sidebarRow(page, "Команда").click();
  await page.locator("header").getByText("Команда").waitFor();
  await page.getByRole("button", { name: menu }).click();
  await page.getByRole("menuitem", { name: action }).click();
  const question = page.getByRole("button", { name: "Отмена" });
  await question.waitFor();
  // A click on a notice of the system, which the page follows once it has started.
  const data = { type: "qlo:push-navigate", url: world.place("crowd").path, messageId: null };
  const click = () =>
    page.evaluate((data) => {
      navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data }));
      return location.pathname;
    }, data);
  await expect.poll(click).toBe(data.url);
  await page.locator("header").getByText("Весь офис").waitFor();
  await question.waitFor({ state: "detached" });
});

test("it snows in one chat, after a restart too", async () => {
  const { path } = world.place("team");
  const page = await world.open(path, {
    user: "owner",
    viewport: VERY_WIDE,
    reducedMotion: "no-preference",
  });
  const choose = (name: string) => page.getByRole("button", { name, exact: true }).click();
  const isSnowing = () =>
    page.evaluate(() => {
      const snow = document.querySelector("[data-chat-background] .chat-bg-snow");
      return document
        .getAnimations()
        .some(
          ({ effect, playState }) =>
            playState === "running" && effect instanceof KeyframeEffect && snow?.contains(effect.target),
        );
    });
  await choose("Фон чата");
  await choose("Снегопад");
  await page.keyboard.press("Escape");
  await expect.poll(isSnowing).toBe(true);

  await sidebarRow(page, "Весь офис").click();
  await page.locator("header").getByText("Весь офис").waitFor();
  expect(await page.locator("[data-chat-background]").count()).toBe(0);
  await page.reload();
  await page.locator("header").getByText("Весь офис").waitFor();
  await sidebarRow(page, "Команда").click();
  await expect.poll(isSnowing).toBe(true);
});

test("a shared file leads to its message, and a tag can be taken off", async () => {
  // A chat of a stream has the stream's list beside it.
  const page = await open("owner", "tagged", { width: 1920, height: 900 });
  await page.getByRole("tab", { name: "Файлы" }).click();
  await details(page).getByText("смета 2.txt").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Перейти к сообщению" }).click();
  await expect
    .poll(async () => (await message(page, "смета 2.txt").boundingBox())?.y ?? -1)
    .toBeGreaterThan(100);

  await page.getByRole("tab", { name: "Теги" }).click();
  const tags = details(page).getByRole("button", { name: /^Снять тег/ });
  const count = await tags.count();
  await tags.first().click();
  await expect.poll(() => tags.count()).toBe(count - 1);
  await page.reload();
  await page.getByRole("tab", { name: `Теги, ${count - 1}` }).waitFor();
});

test("details that lie over a chat make way for the message to which they lead", async () => {
  const page = await open("owner", "tagged", WIDE);
  await openDetails(page);
  await page.getByRole("tab", { name: "Файлы" }).click();
  await details(page).getByText("смета 2.txt").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Перейти к сообщению" }).click();
  await details(page).waitFor({ state: "detached" });
  await expect
    .poll(async () => (await message(page, "смета 2.txt").boundingBox())?.y ?? -1)
    .toBeGreaterThan(100);
});

test("details over a chat close with the first press beside them, which does nothing else", async () => {
  const page = await open("owner", "team", WIDE);
  await openDetails(page);
  await member(page, "Вера").waitFor();
  // Nor would a message answered from its menu be seen: the details lie on the field.
  const { x = 0, y = 0 } = (await message(page, "Доброе утро").boundingBox()) ?? {};
  const pressed = ([x, y]: [number, number]) => document.elementFromPoint(x, y)?.role;
  expect(await page.evaluate(pressed, [x + 20, y + 20] as [number, number])).toBe("log");
  await page.getByRole("button", { name: "Закрыть чат" }).click();
  await details(page).waitFor({ state: "detached" });
  expect(new URL(page.url()).pathname).toBe(world.place("team").path);

  await page.getByRole("button", { name: "Открыть детали чата" }).press("Enter");
  await details(page).waitFor();
  await page.keyboard.press("Escape");
  await details(page).waitFor({ state: "detached" });
  expect(await page.evaluate(() => document.activeElement?.getAttribute("aria-label"))).toBe(
    "Открыть детали чата",
  );

  // What is written meanwhile is a message, and would stand under them.
  await page.keyboard.press("Enter");
  await member(page, "Вера").waitFor();
  await page.keyboard.type("ok so");
  await details(page).waitFor({ state: "detached" });
  expect(await field(page).inputValue()).toBe("ok so");
});

test("the list of pinned messages leads to each of them, and closes with the last", async () => {
  const page = await open("owner", "team");
  for (const text of ["Доброе утро", "Встреча переезжает"]) {
    await message(page, text).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Закрепить" }).click();
  }
  const list = page.getByRole("dialog", { name: "Закреплённые сообщения" });
  const openList = () => page.getByRole("button", { name: "Показать все закреплённые" }).click();
  await openList();
  await list.getByRole("heading", { name: "2 закреплённых сообщения" }).waitFor();
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", count: 40 });
  await sidebarRow(page, "Команда").getByText("Сообщение 40").waitFor();
  // However much has come meanwhile, one sees what one has written.
  await write(page, "Еду я");
  await list.waitFor({ state: "detached" });

  await openList();
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", text: "Кто едет?" });
  await sidebarRow(page, "Команда").getByText("Кто едет?").waitFor();
  const words = await list.getByText("Доброе утро").boundingBox();
  if (!words) throw new Error("The message is there");
  await page.mouse.move(words.x + 2, words.y + 10);
  await page.mouse.down();
  await page.mouse.move(words.x + 40, words.y + 10, { steps: 3 });
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toMatch(/^До/);
  await list.getByText("Доброе утро").click();
  await list.waitFor({ state: "detached" });
  await expect
    .poll(async () => (await message(page, "Доброе утро").boundingBox())?.y ?? -1)
    .toBeGreaterThan(100);

  await openList();
  await page.keyboard.type("ok");
  expect(await field(page).inputValue()).toBe("ok");
  for (const text of ["Доброе утро", "Встреча переезжает"]) {
    await list.getByRole("group").filter({ hasText: text }).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Открепить" }).click();
  }
  await list.waitFor({ state: "detached" });
});
