/*
 * Drives the menu and buttons of chat messages in a real browser, by keyboard, mouse and touch,
 * and checks where the focus, the view and the texts end up. The tests share one world, opened
 * once as the module loads, and open pages of their own in it. Steps run through the interface,
 * while messages and corrections from elsewhere come in through the world's service. The keyboard
 * helpers build on one another: the walk to a control, then Enter on it, then the opening of a
 * menu and the choice in it. Many waits are checks themselves, since a state that never comes ends
 * in a timeout.
 */
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, messages, pathOf, sidebarRow, startIsOver, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { holdFinger } from "./holdFinger.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { openScreen } from "./screens.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

/**
 * Matches the control only while it is the focused element. Focus that arrives late is waited for,
 * and focus that went elsewhere fails the test by timeout.
 */
const hasFocus = (control: Locator) => control.and(control.page().locator(":focus")).waitFor();

/** The button at which the keyboard finds a message. */
const stopOf = (page: Page, text: string) =>
  message(page, text).last().locator("..").getByRole("button", { name: "Ещё действия" });

/**
 * Looks before it presses, so a control that already has the focus costs no key. There are 40
 * looks with a press after each, and the last press is not looked at again: a control may be at
 * most 39 presses away.
 */
async function walkTo(page: Page, control: Locator, key: string) {
  await control.waitFor();
  for (let step = 0; step < 40; step++) {
    // Menus move the focus with the next frame.
    await page.evaluate(() => new Promise(requestAnimationFrame));
    if (await control.evaluate((element) => element === document.activeElement)) return;
    await page.keyboard.press(key);
  }
  throw new Error(`${key} does not lead to ${control}`);
}

/**
 * Enter goes to whatever has the focus, not to the control, so it is sent only after walkTo has
 * found the focus there. A control that Enter does not work must use walkTo and a key of its own.
 */
async function press(page: Page, control: Locator, key: string) {
  await walkTo(page, control, key);
  await page.keyboard.press("Enter");
}

/**
 * A former menu must be gone first, or it could pass for the new one in the last line. That line
 * waits for the focus to be inside the menu, because the arrow keys that follow act on the focused
 * element.
 */
async function openMenu(page: Page, text: string) {
  await page.getByRole("menu").waitFor({ state: "detached" });
  await press(page, stopOf(page, text), "Shift+Tab");
  await page.locator("[role=menu]:focus-within").waitFor();
}

/**
 * The name is matched exactly because one label can begin another: "Ответить" would also find
 * "Ответить лично".
 */
async function choose(page: Page, text: string, name: string) {
  await openMenu(page, text);
  await press(page, page.getByRole("menuitem", { name, exact: true }), "ArrowDown");
}

// One long session on one page. Each block starts from where the block before it left the focus,
// so blocks can't be reordered or taken out without looking at their neighbours.
test("all that can be done with a message is done by keyboard, and the focus is never lost", async () => {
  const page = await openScreen(world, "chat", {});
  const { keyboard } = page;
  const [boris, own] = ["Встреча переезжает", "начнём с иконок"];
  await hasFocus(field(page));

  await choose(page, boris, "Ответить");
  await hasFocus(field(page));
  await keyboard.press("Escape");

  await openMenu(page, boris);
  await press(page, page.getByRole("menuitemcheckbox", { name: "Реакция 👍" }), "ArrowDown");
  // A reaction chosen by keyboard gives the focus back to the message's button, whereas a reply
  // takes it to the field.
  await hasFocus(stopOf(page, boris));
  const reaction = message(page, boris).getByTestId("reaction-pill-👍");
  // Enter on the pill takes the reaction back, and the pill vanishes while it has the focus. The
  // focus has to be handed on to the message's button, or the next walk would start from nowhere.
  await press(page, reaction, "Shift+Tab");
  await reaction.waitFor({ state: "detached" });
  await hasFocus(stopOf(page, boris));

  // With a draft in the field, Escape still returns to the message's button, and copying still
  // leads to the field. The draft is cleared afterwards so that it doesn't reach the later steps.
  await field(page).fill("Хорошо, мне");
  await openMenu(page, boris);
  await keyboard.press("Escape");
  await hasFocus(stopOf(page, boris));
  await choose(page, boris, "Копировать текст");
  await hasFocus(field(page));
  await field(page).fill("");

  const author = page.getByRole("button", { name: "Открыть карточку пользователя Борис" }).last();
  await press(page, author, "Shift+Tab");
  await page.locator("[role=dialog]:focus-within").waitFor();
  await press(page, page.getByRole("button", { name: "Открыть фото Борис в полный размер" }), "Tab");
  await hasFocus(page.getByRole("dialog", { name: "Просмотр медиа" }));
  // One Escape in the photo has to lead back to the button that opened the card, not just to the
  // card beneath.
  await keyboard.press("Escape");
  await hasFocus(author);
  // One step forward, because openMenu looks for the message's button backwards, with Shift+Tab.
  await keyboard.press("Tab");

  await choose(page, boris, "Пожаловаться");
  await hasFocus(page.getByRole("textbox", { name: "Причина жалобы" }));
  await keyboard.type("Опять пироги");
  // Only walked to, not pressed: a checkbox is ticked with Space, while press would send Enter.
  await walkTo(page, page.getByRole("checkbox", { name: /Заблокировать Борис/ }), "Tab");
  await keyboard.press("Space");
  await press(page, page.getByRole("button", { name: "Отправить", exact: true }), "Tab");
  await page.getByText("Сообщение скрыто: вы заблокировали автора").waitFor();
  // Blocking the author puts a notice in place of the message, and the button that was used before
  // goes with it. The focus moves to "Показать", and once that has brought the message back, to
  // the message's button again.
  await hasFocus(page.getByRole("button", { name: "Показать", exact: true }).last());
  await keyboard.press("Enter");
  await hasFocus(stopOf(page, boris));

  await openMenu(page, own);
  await walkTo(page, page.getByRole("menuitem", { name: /прочитал/ }), "ArrowDown");
  await keyboard.press("ArrowRight");
  // The submenu is the last menu in the document, as its parent stays open. ArrowRight must put
  // the focus on its first item, and the search for barriers then sees both menus open.
  await hasFocus(page.getByRole("menu").last().getByRole("menuitem").first());
  expect(await findBarriers(page)).toEqual([]);
  await keyboard.press("Enter");
  await page.locator("[role=dialog]:focus-within").getByRole("button", { name: "Написать" }).waitFor();
  await keyboard.press("Escape");
  // The card was opened from a submenu that no longer exists, so the focus goes back to where the
  // whole path began.
  await hasFocus(stopOf(page, own));

  await choose(page, own, "Изменить");
  await hasFocus(field(page));
  // Escape leaves the correction without sending it. The next step finds the message by its old
  // words.
  await keyboard.press("Escape");

  await choose(page, own, "Удалить");
  await page.locator("[role=alertdialog]:focus-within").waitFor();
  await press(page, page.getByRole("button", { name: "Удалить", exact: true }), "Tab");
  await message(page, own).waitFor({ state: "detached" });
  // The message took its button with it, so here the focus goes to the field.
  await hasFocus(field(page));
});

test("the mouse copies authors and texts, and nothing that isn't read", async () => {
  const page = await openScreen(world, "chat", {});
  const selected = () => page.evaluate(() => String(getSelection()));
  const words = (text: string) => message(page, text).locator("p");
  // A triple click marks the whole paragraph, and the Shift click below extends that mark to
  // another message.
  await words("начнём с иконок").click({ clickCount: 3 });
  expect(await selected()).toBe("Отлично, тогда начнём с иконок.");
  await words("Второй тоже").click({ modifiers: ["Shift"] });
  // Between the texts the pattern allows line breaks and the names of authors, nothing else. A
  // time or the label of a button copied along with them would break the match.
  expect(await selected()).toMatch(/иконок\.\n+Тимур\n+«Колосок» .+\n+Софья\n+Второй/);
});

test("the buttons of a message come down to where they can be seen when it stands at the upper edge", async () => {
  const page = await openScreen(world, "chat", { viewport: { width: 1440, height: 400 } });
  const uppermost = message(page, "Есть что показать");
  // By default scrollIntoView aligns the top of the element with the top of the list, which leaves
  // no room above the message for its buttons.
  await uppermost.evaluate((element) => element.scrollIntoView());
  await uppermost.getByText("Есть что показать").hover();
  const reply = await uppermost.locator("..").getByRole("button", { name: "Ответить" }).boundingBox();
  const list = await page.locator("[role=log]").boundingBox();
  // If the list isn't found, the comparison is with NaN, which no number exceeds, so the test
  // fails instead of passing against some default.
  expect(reply?.y).toBeGreaterThan(list?.y ?? Number.NaN);
});

test("on a phone a held message is lit only where it can be seen, and Back closes its sheet alone", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await sidebarRow(page, "Заметки").tap();
  await messages(page).first().waitFor();
  await field(page).fill(`${"Строка\n\n".repeat(30)}Конец`);
  await page.getByRole("button", { name: "Отправить сообщение" }).tap();
  const sheet = page.getByRole("dialog", { name: "Действия с сообщением" });
  await holdFinger(message(page, "Конец").getByText("Конец"), sheet);
  const list = await page.locator("[role=log]").boundingBox();
  // The start of the message is scrolled out above the list. The lit part must therefore begin
  // exactly at the list's upper edge, not at the top of the message.
  expect((await sheet.locator("> div[aria-hidden]").boundingBox())?.y).toBe(list?.y);

  // Does what the phone's Back button does. It may use up only the step that belongs to the sheet,
  // so the path must still be that of the notes afterwards.
  await page.evaluate(() => history.back());
  await sheet.waitFor({ state: "detached" });
  await expect.poll(() => pathOf(page)).toBe(world.place("notes").path);

  // Whoever doesn't write any more sees no keyboard after a reaction.
  await field(page).blur();
  await holdFinger(message(page, "Конец").getByText("Конец"), sheet);
  await sheet.getByRole("button", { name: "Реакция 👍" }).tap();
  await sheet.waitFor({ state: "detached" });
  // With nothing focused, the active element is the body. Focus given back to the field would
  // bring the keyboard up.
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe("BODY");
});

test("on a phone the menu of a message takes the preview of its link away, and no single touch does", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await sidebarRow(page, "Заметки").tap();
  await messages(page).first().waitFor();
  await field(page).fill("Рецепт: https://example.com/bread");
  await page.getByRole("button", { name: "Отправить сообщение" }).tap();
  const preview = page.getByTestId("message-web-page");
  await preview.waitFor();
  const removal = preview.getByRole("button", { name: "Убрать превью ссылки" });
  // Without pointer events a touch passes through the button, so a stray tap can't remove the
  // preview. The menu item is the way that is left on a phone.
  expect(await removal.evaluate((button) => getComputedStyle(button).pointerEvents)).toBe("none");
  const offer = page.getByRole("menuitem", { name: "Убрать превью ссылки" });
  await holdFinger(message(page, "Рецепт").getByText("Рецепт"), offer);
  await offer.tap();
  await preview.waitFor({ state: "detached" });
});

test("on a phone a held message stays beside its menu when others come, and one answers it in private under its quote", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await sidebarRow(page, "Команда").tap();
  const held = message(page, "Встреча переезжает");
  const sheet = page.getByRole("dialog", { name: "Действия с сообщением" });
  await holdFinger(held, sheet);
  const topOf = async () => (await held.boundingBox())?.y ?? 0;
  const top = await topOf();
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", count: 3 });
  await message(page, "Сообщение 3").waitFor();
  // The new message can be in the document before the list has made up for its height, so the
  // position is measured a frame later.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  // The row itself may still settle, by less than a line.
  expect(Math.abs((await topOf()) - top)).toBeLessThan(8);

  await sheet.getByRole("menuitem", { name: "Ответить лично" }).tap();
  await page.locator("header").getByText("Борис", { exact: true }).waitFor();
  await hasFocus(field(page));
  await page.keyboard.type("Приду");
  // The quoted line and an empty line are already in the field, and the cursor stands after them:
  // what is typed at once follows the quote.
  expect(await field(page).inputValue()).toBe("> Встреча переезжает поближе к пирогам.\n\nПриду");
});

test("a click in the conversation leaves the writing going on, and the Tab key leaves the view where it is", async () => {
  const page = await openScreen(world, "chat", {});
  const { keyboard } = page;
  const boris = message(page, "Встреча переезжает");
  await boris.hover();
  await stopOf(page, "Встреча переезжает").click();
  await page.getByRole("menuitemcheckbox", { name: "Реакция 👍" }).click();
  // Unlike a reaction by keyboard, one by mouse leaves the focus in the field. The pill below must
  // not take it either, which shows when the typed letters arrive in the draft.
  await hasFocus(field(page));
  await boris.getByTestId("reaction-pill-👍").click();
  await keyboard.type("ok so");
  expect(await field(page).inputValue()).toBe("ok so");

  // In its first moment a chat stays at what was unread.
  await page.waitForTimeout(2000);
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", count: 40 });
  const last = message(page, "Сообщение 40");
  await last.waitFor();
  const place = await last.boundingBox();
  await page.getByRole("button", { name: "Поиск" }).last().focus();
  // Answers at once instead of waiting, so the loop below can press Tab between two looks. It
  // turns true when the focus is on something visible inside the list.
  const isInLog = () => page.getByRole("log").locator(":focus").isVisible();
  while (!(await isInLog())) await keyboard.press("Tab");
  // The browser scrolls to what receives the focus. The last message has to stay exactly where it
  // was when Tab enters the list.
  expect(await last.boundingBox()).toEqual(place);
});

test("the open menu of a message stays where it is when somebody writes, and all reactions open in it under the pointer", async () => {
  const page = await openScreen(world, "chat", {});
  await write(page, "Иду");
  const own = message(page, "Иду");
  const frame = () => own.evaluate((bubble) => getComputedStyle(bubble).boxShadow);
  await own.hover();
  const noFrame = await frame();
  await stopOf(page, "Иду").click();
  const place = () => page.getByRole("menu", { name: "Действия с сообщением" }).boundingBox();
  const topOf = async () => (await own.boundingBox())?.y;
  // By then the menu has grown to its size.
  await page.waitForTimeout(500);
  const [menu, top] = [await place(), await topOf()];
  await world.service.control("POST", "/messages", { thread: "team", user: "ilya", count: 3 });
  // Makes sure that the list really moved under the menu. Without that, an unmoved menu would
  // prove nothing.
  await expect.poll(topOf).not.toBe(top);
  expect(await place()).toEqual(menu);
  expect(await frame()).not.toBe(noFrame);

  await page.keyboard.press("Escape");
  await expect.poll(frame).toBe(noFrame);
  await write(page, `${"Строка\n".repeat(40)}Конец`);
  const letter = message(page, "Конец");
  // Here all reactions have no room below the pointer, but would have it above.
  await page.mouse.click(((await letter.boundingBox())?.x ?? 0) + 20, 560, { button: "right" });
  // The first click opens all reactions under the pointer, and the second falls on what has just
  // appeared there. It must not choose a reaction, so no pill may exist at the end.
  await page.getByRole("menuitem", { name: "Показать все реакции" }).dblclick();
  await page.getByRole("menuitemcheckbox", { name: "Реакция 💩" }).waitFor();
  await page.getByRole("group", { name: "Выбор реакции" }).and(page.locator(":hover")).waitFor();
  // That no reaction comes can't be waited for, so it gets half a second in which to appear.
  await page.waitForTimeout(500);
  expect(await letter.getByTestId(/^reaction-pill/).count()).toBe(0);
});

test("a long message at the end unfolds downwards, and its beginning stays in sight", async () => {
  const text = Array.from({ length: 60 }, (_, line) => `Строка ${line} длинного письма`).join("\n");
  // Sent before the page opens, so the letter is already the last message when the chat is first
  // drawn.
  await world.service.control("POST", "/messages", { thread: "notes", user: "owner", count: 1, text });
  const page = await world.open(world.place("notes").path, { user: "owner" });
  const letter = message(page, "Строка 0");
  await letter.getByRole("button", { name: "Показать полностью…" }).click();
  await letter.getByText("Строка 59").waitFor();
  // The first callback runs before its frame is drawn, the second after that, when any scrolling
  // done with the unfolding has taken effect.
  await page.evaluate(
    () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))),
  );
  expect((await letter.boundingBox())?.y).toBeGreaterThan(0);
});

test("a message has its size from the first moment, and keeps it once it is sent", async () => {
  const page = await world.open(world.place("boris-chat").path, { user: "owner" });
  const last = messages(page).last();
  const tick = last.getByRole("img", { name: /Отправлено|Доставлено|Прочитано/ });
  const sizeOfLast = () =>
    last.evaluate((bubble) => {
      // Whole pixels, so that fractions from the layout don't count as a change of size.
      const { width, height } = bubble.getBoundingClientRect();
      return [Math.round(width), Math.round(height)];
    });
  await tick.waitFor();

  // Filled by the route handler while the request is held, and read once the message has its tick.
  let onItsWay: number[] = [];
  const isPost = (url: string, method: string) => method === "POST" && url.endsWith("/messages");
  await page.route("**/messages", async (route) => {
    if (isPost(route.request().url(), route.request().method())) {
      // The request waits here until the last message is one without a tick. That way the size is
      // surely taken before the server has the message, however fast it answers.
      await tick.waitFor({ state: "detached" });
      onItsWay = await sizeOfLast();
    }
    // Other requests to the same address, such as reading the messages, go on untouched.
    await route.continue();
  });
  // Texts that are laid out differently: a short word, a lone emoji, 40 words that wrap, a list
  // and a quotation.
  for (const text of ["ок", "🎉", "Слово ".repeat(40), "- раз\n- два", "> цитата"]) {
    await field(page).fill(text);
    // The wait for the answer starts together with the click, so a quick answer can't be missed.
    await Promise.all([
      page.waitForResponse((answer) => isPost(answer.url(), answer.request().method())),
      page.getByRole("button", { name: "Отправить сообщение" }).click(),
    ]);
    await tick.waitFor();
    expect(await sizeOfLast(), text).toEqual(onItsWay);
  }
});

test("a marked part of a numbered list is copied and quoted with its numbers", async () => {
  const page = await openScreen(world, "chat", { permissions: ["clipboard-read", "clipboard-write"] });
  await startIsOver(page);
  // The items are 2 and 5. A copy that counted for itself would give other numbers.
  const part = "Ответы,\nкоротко:\n2. да\n5. нет\n\nСпасибо";
  await field(page).fill(`${part} всем`);
  await field(page).press("Enter");
  const text = message(page, "Спасибо всем").locator(".message-text");
  // As with the press that begins to mark words.
  await field(page).blur();
  // Marks from the start of the message to the seventh letter of its last paragraph, the end of
  // "Спасибо", and leaves " всем" out.
  await text.evaluate((element) => {
    const end = element.querySelector("p:last-child")?.firstChild;
    if (end) getSelection()?.setBaseAndExtent(element, 0, end, "Спасибо".length);
  });
  await page.keyboard.press("Control+c");
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  // Browsers indent lists each in their own way.
  const lines = (text: string) => text.split(/\s*\n\s*/);
  // Line breaks count as one together with the spaces and empty lines around them, so both sides
  // come to "Ответы,", "коротко:", "2. да", "5. нет" and "Спасибо".
  expect(lines(copied)).toEqual(lines(part));

  // Clicks on words that are marked, so the reply quotes the mark and not the whole message:
  // "всем" is missing from the quote.
  await text.getByText("Ответы").click({ button: "right", position: { x: 20, y: 8 } });
  await page.getByRole("menuitem", { name: "Ответить", exact: true }).click();
  await page.getByText("«Ответы, коротко: 2. да 5. нет Спасибо»").waitFor();
  // A correction before the marked words takes none of them away.
  const id = await text.evaluate((element) => element.closest("[data-msg-id]")?.getAttribute("data-msg-id"));
  const path = `/as/owner/client-api${pathOf(page)}/messages/${id}`;
  // "Итак." and the empty line put seven characters before the quoted part. A quote kept only by
  // its position would now begin and end seven characters off.
  await world.service.control("PATCH", path, { text: `Итак.\n\n${part} всем` });
  await message(page, "Итак.").waitFor();
  await write(page, "Понятно");
  await message(page, "Понятно")
    .getByText("Ответы, коротко: 2. да 5. нет Спасибо", { exact: true })
    .waitFor();
});

test("what was corrected and deleted without a network is so for everybody once any chat is open again", async () => {
  const page = await world.open(world.place("team").path, { user: "owner" });
  const colleague = await world.open(world.place("team").path, { user: "admin" });
  for (const text of ["Лишнее", "Встреча в час"]) {
    await write(page, text);
    await message(colleague, text).waitFor();
  }
  // Taken before the page closes: the browser context outlives its pages, and what the next page
  // finds of the unsent changes must have been kept there.
  const profile = page.context();
  await message(page, "Лишнее").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Удалить" }).click();
  // Cut off before the deletion is confirmed, so neither that nor the correction below can reach
  // the server yet.
  await profile.setOffline(true);
  const question = page.getByRole("alertdialog").filter({ hasText: "Вы: Лишнее" });
  await question.getByRole("button", { name: "Удалить" }).click();
  await message(page, "Лишнее").waitFor({ state: "detached" });
  // In the empty field ArrowUp opens one's last message for correction. That is "Встреча в час",
  // and fill then replaces its whole text.
  await field(page).press("ArrowUp");
  await field(page).fill("Встреча в два");
  await field(page).press("Enter");
  await message(page, "Встреча в два").waitFor();
  await page.close();
  // The colleague still sees the old text, which shows that the correction has not gone out in
  // some other way.
  await message(colleague, "Встреча в час").waitFor();

  await profile.setOffline(false);
  // Opens a different chat from the one in which the changes were made. They must be sent all the
  // same.
  await (await profile.newPage()).goto(world.url + world.place("dev-1").path);
  await message(colleague, "Встреча в два").waitFor();
  await message(colleague, "Лишнее").waitFor({ state: "detached" });
});
