/*
 * Browser tests that drive related chats as a user would: copies of messages, the controls on a
 * relation, the hint in the message field and the graph on a phone. The tests share one world,
 * opened while the module loads, and look up their chats and dialogs in it by name. The messages
 * and relations they add are not undone here. Outcomes are read from the page, its address or the
 * service's reply, mostly by polling, since they arrive some time after the click.
 */
import type { Page } from "playwright-core";
import { expect, onTestFinished, test } from "vitest";
import { launchWindowless } from "./browser.ts";
import { field, message, write } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { graph, relation, relations, VERY_WIDE } from "./relationsPage.ts";
import { PHONE, signIn } from "./world.ts";

const world = await openJourneyWorld();

test("copies of what is said in a related chat lead there, and can be hidden", async () => {
  const page = await world.open(world.place("dev-2").path, { user: "owner", viewport: VERY_WIDE });
  // A locator is looked up afresh on each use, so this one serves for both the copy's arrival and
  // its removal.
  const copy = message(page, "Драйвер готов.");
  await copy.waitFor();
  await relation(page, "Новый принтер для кухни").hover();
  await relation(page, "Новый принтер для кухни")
    .getByRole("button", { name: "Скрыть копии из этой связи" })
    .click();
  await copy.waitFor({ state: "detached" });
  await relation(page, "Новый принтер для кухни")
    .getByRole("button", { name: "Показать копии из этой связи" })
    .click();
  // The log narrows the search because the relation's row bears the same name. The click itself
  // waits for the button to appear.
  await page.getByRole("log").getByRole("button", { name: "Новый принтер для кухни" }).click();
  await expect.poll(() => page.url()).toContain(world.place("related").id);

  // So do those in a dialog with a customer.
  const dialog = `/bridges/${world.place("messenger").id}/messenger-1`;
  const other = await world.open(dialog, { user: "owner" });
  await other.getByRole("log").getByRole("button", { name: "Новый принтер для кухни" }).click();
  await expect.poll(() => other.url()).toContain(world.place("related").id);

  // A mention holds nothing but the id, and this one is of a group.
  const lunch = world.place("plain");
  // Lets this chat's relations load before the mention is typed.
  await relation(page, "Обеды").waitFor();
  await field(page).fill(`Спросим тут: [[thread:${lunch.id}]]`);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Открыть связь Обеды" }).click();
  await expect.poll(() => new URL(page.url()).pathname).toBe(lunch.path);
});

test("a finger sees the button that removes a relation, or doesn't press it", async () => {
  const { path } = world.place("dev-2");
  const row = (page: Page) => relation(page, "Новый принтер для кухни");
  const remove = (page: Page) => row(page).getByRole("button", { name: "Удалить связь" });
  // Playwright counts a fully transparent element as visible, so only the computed style tells the
  // two states apart. The function runs inside the page and can't use variables from this module.
  const opacityOf = (element: Element) => getComputedStyle(element).opacity;
  const tablet = await world.open(path, { user: "owner", viewport: VERY_WIDE, hasTouch: true });
  expect(await remove(tablet).evaluate(opacityOf)).toBe("1");

  // A laptop with a mouse and a touch screen.
  const pointers = "availablePointerTypes=6,primaryPointerType=4,availableHoverTypes=3,primaryHoverType=2";
  // Launch flags can't be given to a running browser, so this test starts its own and has to sign
  // in itself.
  const browser = await launchWindowless([`--blink-settings=${pointers}`]);
  onTestFinished(() => browser.close());
  const profile = await browser.newContext({ viewport: VERY_WIDE, locale: "ru-RU" });
  const session = await signIn(profile, world.service, "owner");
  const laptop = await profile.newPage();
  await laptop.goto(world.url + path);
  await session.dispose();
  expect(await remove(laptop).evaluate(opacityOf)).toBe("0");
  // Not awaited yet: the promise settles only when the tap below causes a click. Capturing on the
  // window hears that click before handlers further down can stop it. A click outside a button
  // yields undefined, which also passes.
  const pressed = laptop.evaluate(
    () =>
      new Promise((resolve) => {
        const tell = ({ target }: Event) =>
          resolve(target instanceof Element && target.closest("button")?.title);
        addEventListener("click", tell, { capture: true });
      }),
  );
  const { x, y } = await remove(laptop).evaluate((button) => button.getBoundingClientRect().toJSON());
  const screen = await profile.newCDPSession(laptop);
  // A point just inside the button's corner: a button at 300, 200 is touched at 310, 210.
  const touchPoints = [{ x: x + 10, y: y + 10 }];
  // Sent over the protocol because Playwright's own tap needs a context with hasTouch, which this
  // one lacks.
  await screen.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  expect(await pressed).not.toBe("Удалить связь");
});

test("whoever relates a chat to a customer's dialog, and whoever writes there then, knows that the customer reads it", async () => {
  const messenger = world.place("messenger").id;
  const colleague = await world.open(world.place("dev-2").path, { user: "ilya" });
  const placeholder = () => field(colleague).getAttribute("placeholder");
  await expect.poll(placeholder).toBe("Сообщение");

  const page = await world.open(`/bridges/${messenger}/messenger-5`, { user: "owner" });
  await page.getByRole("button", { name: "Атрибуты диалога" }).click();
  await relations(page).getByText("Новые сообщения копируются в обе стороны").waitFor();
  await relations(page).getByRole("button", { name: "Добавить связь" }).click();
  await page.getByRole("option", { name: "Разработка" }).click();
  await page.getByRole("option", { name: "Печать чека на кухне" }).click();
  await relation(page, "Печать чека на кухне").waitFor();

  // The colleague's page was opened before the relation existed and isn't reloaded yet, so the new
  // hint has to reach it live.
  await expect.poll(placeholder).toBe("Сообщение увидит и клиент «Света»");
  // He isn't in the bridge, and its dialogs have no names for him.
  await colleague.reload();
  await expect.poll(placeholder).toBe("Сообщение увидят и клиенты");
  await write(colleague, "Скидку дадим");
  const path = `/as/owner/client-api/bridges/${messenger}/threads/messenger-5/messages`;
  await expect
    .poll(async () => JSON.stringify(await world.service.control("GET", path)))
    .toContain("Скидку дадим");
  // Now the other way: what is posted in the dialog must show up in the colleague's chat.
  const answer = { do: "message", text: "А какую?" };
  await world.service.control("POST", "/bridges/messenger/messenger-5", answer);
  await message(colleague, "А какую?").waitFor();
});

test("on a phone the graph comes up from below", async () => {
  const page = await world.open(world.place("related").path, {
    user: "owner",
    viewport: PHONE,
    colorScheme: "dark",
  });
  await page.getByRole("button", { name: "Открыть детали чата" }).click();
  await relation(page, "Обеды").waitFor();
  await relations(page).getByRole("button", { name: "Граф связей" }).click();
  // Scoped to the graph, as the list of relations also contains this name.
  const lunch = graph(page).locator(".react-flow").getByText("Обеды");
  await lunch.waitFor();
  await lunch.click();
  await expect.poll(() => page.url()).toContain(world.place("plain").id);
});
