/*
 * Makes new chats the way people do, from the "Добавить" menu, its sheet on a phone or the page of
 * a stream, and checks that the other members receive them. The tests share one world, and several
 * open pages for two or three users at once: one creates and writes, the others look for the chat
 * in their lists. The world's service tells the paths and ids that the tests need, and sends
 * messages on behalf of others. Timing is part of what is tested: keys held down, second clicks
 * and messages that arrive behind a dialog.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { message, messages, sidebarRow, write } from "./chatPage.ts";
import { countUnread } from "./countUnread.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

/**
 * Works at both sizes, by waiting for whichever of menu and sheet appears. It returns once the
 * dialog is there, so callers can type or tap at once.
 */
async function openDialog(page: Page) {
  await page.getByRole("button", { name: "Добавить" }).press("Enter");
  // Phones have a sheet with buttons in place of the menu.
  const options = page.getByRole("menu").or(page.getByRole("dialog", { name: "Создать" }));
  await options.getByText("Чат", { exact: true }).press("Enter");
  await page.getByRole("dialog", { name: "Новый чат" }).waitFor();
}

test("by the keyboard alone one writes to somebody for the first time, and she answers", async () => {
  const [anna, sofya] = await Promise.all([
    world.open("/", { user: "owner" }),
    world.open("/", { user: "sofya" }),
  ]);
  // Takes the list of chats to its end, so that the row of the new chat has to be brought into
  // view later.
  await anna.getByTestId("sidebar-unified-row").last().scrollIntoViewIfNeeded();
  await openDialog(anna);
  await anna.keyboard.type("софь");
  await anna.getByRole("button", { name: "Софья" }).waitFor();
  expect(await findBarriers(anna)).toEqual([]);
  await anna.keyboard.press("ArrowDown");
  await anna.keyboard.press("Enter");
  // The chat is still being made.
  await anna.keyboard.type("Hello from Anna\n");
  // In view, although the list was scrolled.
  await expect.poll(async () => (await sidebarRow(anna, "Софья").boundingBox())?.y).toBeGreaterThan(0);
  await sidebarRow(sofya, "Анна").getByText("Hello from Anna").click();
  await write(sofya, "Здравствуйте!");
  await message(anna, "Здравствуйте!").waitFor();

  // The link to her profile leads to the same chat.
  const chatUrl = anna.url();
  const { keys } = (await world.service.control("GET", "/world")) as { keys: { sofya: { id: string } } };
  await anna.goto(`${world.url}/u/${keys.sofya.id}`);
  await message(anna, "Здравствуйте!").waitFor();
  // The same address means that the link found the existing chat and didn't make a second one with
  // her.
  expect(anna.url()).toBe(chatUrl);
});

test("on a phone one gathers a group, and the others find it among their chats", async () => {
  const phone = { viewport: PHONE, hasTouch: true, isMobile: true };
  const [anna, ilya, olga] = await Promise.all([
    world.open("/", { user: "owner", ...phone }),
    world.open("/", { user: "ilya" }),
    world.open("/", { user: "olga" }),
  ]);
  await openDialog(anna);
  // Nobody moves from under the finger when the first is ticked, or the last no more.
  const tick = (name: string) => anna.getByRole("checkbox", { name: `Отметить ${name}` });
  // A trial does all the waiting and scrolling of a tap without tapping. The position taken next
  // is therefore that of a row at rest.
  await tick("Кира").tap({ trial: true });
  const place = await tick("Кира").boundingBox();
  // The first tap ticks Вера and the second unticks her. The count appears and goes again, and
  // Кира must stand in the same place both times.
  for (const hasPicked of [true, false]) {
    await tick("Вера").tap();
    await expect.poll(() => anna.getByText("Выбрано: 1").isVisible()).toBe(hasPicked);
    expect(await tick("Кира").boundingBox()).toEqual(place);
  }

  const search = anna.getByRole("searchbox", { name: "Поиск собеседника" });
  await search.fill("илья");
  await tick("Илья").tap();
  // Choosing somebody empties the search, so the next name starts from a clean field.
  await expect.poll(() => search.inputValue()).toBe("");
  // The first of two whom this finds. The key is held, and the chat has no name yet.
  await search.fill("ол");
  // A second down without an up between them counts as a repeat of the held key. The repeats must
  // neither untick Ольга nor go on to create the chat.
  for (let times = 0; times < 3; times++) await anna.keyboard.down("Enter");
  await anna.keyboard.up("Enter");
  await anna.getByRole("textbox", { name: "Название чата" }).fill("Поход в горы");
  expect(await findBarriers(anna)).toEqual([]);
  await anna.getByRole("button", { name: "Создать чат" }).tap();
  await write(anna, "Кто берёт палатку?");
  for (const page of [ilya, olga]) {
    await sidebarRow(page, "Поход в горы").click();
    await message(page, "Кто берёт палатку?").waitFor();
  }
  await write(olga, "Я беру");
  await message(anna, "Я беру").waitFor();

  // Whoever writes from further up is taken to what he has written.
  await write(anna, `${"А ещё спальники\n".repeat(50)}и котелок`);
  await message(anna, "Кто берёт палатку?").scrollIntoViewIfNeeded();
  await write(anna, "Всё записали?");
  // Compares the upper edge of the message with the height of the window: it is in view once it
  // begins above the lower edge.
  const isInView = () =>
    message(anna, "Всё записали?").evaluate((row) => row.getBoundingClientRect().top < window.innerHeight);
  await expect.poll(isInView).toBe(true);
});

test("whoever has no notes yet begins them where others begin a chat", async () => {
  const page = await world.open("/", { user: "sofya" });
  await openDialog(page);
  const notes = page.getByRole("button", { name: "Заметки Только вы" });
  await notes.click();
  await write(page, "Купить лампочки");
  await openDialog(page);
  // Shows that the people have loaded. Before that, the notes would be missing simply because the
  // list is still empty.
  await page.getByRole("checkbox", { name: "Отметить Кира" }).waitFor();
  // The list of chats is asked for anew at most every two seconds.
  await notes.waitFor({ state: "detached" });
});

test("what came behind the dialog stays unread when a chat is made there", async () => {
  const anna = await world.open(world.place("boris-chat").path, { user: "owner" });
  await messages(anna).first().waitFor();
  await openDialog(anna);
  for (const name of ["Вера", "Илья"]) await anna.getByRole("checkbox", { name: `Отметить ${name}` }).click();
  // Arrives in the chat that is open but covered by the dialog.
  await world.service.control("POST", "/messages", { thread: "boris-chat", user: "admin", text: "Ты где?" });
  await anna.getByText("Ты где?").first().waitFor();
  await anna.getByRole("button", { name: "Создать чат" }).click();
  await anna.locator("header").getByText("Вера, Илья").waitFor();
  // A mark of reading would come a little later, if at all. The count is taken only after it has
  // had time to arrive.
  await anna.waitForTimeout(1000);
  expect(await countUnread(world, "boris-chat")).toBe(1);
});

test("a new chat of a stream has its status and its people, and stands in everybody's list", async () => {
  const { keys } = (await world.service.control("GET", "/world")) as { keys: { dev: { path: string } } };
  const [anna, ilya] = await Promise.all([
    // So low that the list of people opens upwards and leaves the dialog's buttons free.
    world.open(keys.dev.path, { user: "owner", viewport: { width: 1280, height: 640 } }),
    world.open(keys.dev.path, { user: "ilya" }),
  ]);
  await anna.getByRole("button", { name: "Создать", exact: true }).click();
  const dialog = anna.getByRole("dialog", { name: "Новый чат" });
  await dialog.getByRole("textbox", { name: "Название чата" }).fill("Печь для выставки");
  await dialog.getByRole("combobox", { name: "Статус" }).click();
  await anna.getByRole("option", { name: "В работе" }).click();
  await dialog.getByRole("button", { name: "Добавить участника" }).click();
  const option = anna.getByRole("option", { name: "Илья" });
  await option.hover();
  // An app in the rail that is being prepared turns for ever.
  await anna.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ playState, effect }) => playState !== "running" || effect?.getTiming().iterations === Infinity,
      ),
  );
  const place = await option.boundingBox();
  // Measured before and after this click: the button "Добавить 1" appears and must not push the
  // options away.
  await option.click();
  await anna.getByRole("button", { name: "Добавить 1" }).waitFor();
  // The next click must not land beside the list.
  expect(await option.boundingBox()).toEqual(place);
  await anna.getByRole("button", { name: "Добавить 1" }).click();
  await dialog.getByRole("button", { name: "Убрать Илья" }).waitFor();
  expect(await findBarriers(anna)).toEqual([]);
  await dialog.getByRole("button", { name: "Добавить участника" }).click();
  await anna.getByRole("option", { name: "Вера" }).click();
  const create = dialog.getByRole("button", { name: "Создать чат" });
  // The second half of a double click comes while the dialog fades.
  await create.evaluate((button: HTMLElement) => {
    // Clicks the button once more as soon as the dialog is marked as closed, while it is still in
    // the document. The observer has to be in place before the real click.
    const closing = { attributeFilter: ["data-closed"] };
    new MutationObserver(() => button.click()).observe(button.closest("[role=dialog]") ?? button, closing);
  });
  let created = 0;
  anna.on("request", (request) => {
    // Counts the requests that create a chat, from before the first click. By the time the count
    // is read the chat has been opened and written in, and it must be 1 in spite of the second
    // click.
    if (request.method() === "POST" && request.url().endsWith("/threads")) created++;
  });
  // As slowly as a hand: nothing may move the button before it is let go.
  await create.click({ delay: 100 });
  await write(anna, "Нужна к пятнице");
  // Анна, who creates the chat, and the two she added, Илья and Вера, make three.
  await anna.getByText("В работе · 3 участника").waitFor();
  expect(created).toBe(1);

  await ilya.getByRole("row").filter({ hasText: "Печь для выставки" }).getByRole("button").click();
  await message(ilya, "Нужна к пятнице").waitFor();
});

test("on a phone chips unfold what a new chat of a stream is to have, and it has all of that", async () => {
  const phone = { viewport: PHONE, hasTouch: true, isMobile: true };
  const { path } = world.place("dev");
  const [anna, ilya] = await Promise.all([
    world.open(path, { user: "owner", ...phone }),
    world.open(path, { user: "ilya" }),
  ]);
  await anna.getByRole("button", { name: "Действия с командой" }).tap();
  await anna.getByRole("menuitem", { name: "Создать чат" }).tap();
  const sheet = anna.getByRole("dialog", { name: "Новый чат" });
  const tap = (name: string) => sheet.getByRole("button", { name }).tap();
  await sheet.getByRole("textbox", { name: "Заголовок чата" }).fill("Печь для выставки");
  // A finger that slips over the top must not throw the title away.
  for (const [type, clientY] of [
    ["pointerdown", 600],
    ["pointermove", 800],
    ["pointerup", 800],
  ] as const) {
    // A pull of 200 pixels downwards from the heading. The sheet must stay open with its title,
    // which the name of the finished row confirms at the end.
    await sheet.getByRole("heading").dispatchEvent(type, { pointerType: "touch", clientY });
  }

  await tap("Статус: Новые");
  await tap("В работе");
  await tap("Ответственный: Не назначен");
  await tap("Илья");
  await tap("Участники");
  for (const name of ["Борис", "Вера"]) await sheet.getByRole("checkbox", { name }).tap();
  expect(await findBarriers(anna)).toEqual([]);
  // Back folds the list, and leaves the rest as it is.
  await anna.evaluate(() => history.back());
  await sheet.getByRole("checkbox").first().waitFor({ state: "detached" });
  await tap("Дедлайн: Без дедлайна");
  // A date field takes the date as year, month and day, while the chip shows 10.05.2040 and the
  // row in the list "10 мая 2040".
  await sheet.getByLabel("Дедлайн", { exact: true }).fill("2040-05-10");
  await sheet.getByRole("button", { name: "Дедлайн: 10.05.2040" }).waitFor();
  await tap("Создать чат");
  await write(anna, "Нужна к пятнице");
  // Борис and Вера were ticked. Анна is there as the one who creates the chat, and Илья, who was
  // only made responsible, counts as a member too. The pattern is anchored at both ends, so a
  // further member would break it.
  const all = /^Печь для выставки .* Илья Участники: Анна, Борис, Вера, Илья В работе 10 мая 2040$/;
  await ilya.getByRole("row", { name: all }).waitFor();
});
