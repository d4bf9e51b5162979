/*
 * Drives one chat through real browser pages and checks that its properties (status, deadline,
 * start date, streams and the stream's own fields) are saved and shown. A single world is opened
 * when the module loads, and the tests take their pages from it, often two for different users, so
 * that a change made on one page must turn up on the other. The chat is found by its title over
 * the control interface, and then its page is opened directly. Control requests also make changes
 * behind a page's back and let the service refuse a save.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();

const TITLE = "Тёмная тема кабинета";
/**
 * The region name is matched exactly and the title as a part of the item's text. The locator looks
 * afresh whenever it is used, so waiting for the card under another column's name proves that it
 * has moved there.
 */
const card = (page: Page, column: string) =>
  page.getByRole("region", { name: column, exact: true }).getByRole("listitem").filter({ hasText: TITLE });

/** The chat's page, by its title in the stream. */
async function chatPath() {
  // The id is looked up at the time of the call, so the chat must bear TITLE at that moment and be
  // among the 200 threads asked for.
  const { id } = world.place("dev");
  const list = `/as/admin/client-api/streams/${id}/threads?limit=200`;
  const { threads } = (await world.service.control("GET", list)) as {
    threads: { id: string; title: string }[];
  };
  return `${world.place("dev").path}/threads/${threads.find(({ title }) => title === TITLE)?.id}`;
}

// The board is opened once and never reloaded, so whatever is awaited on it must have come by
// itself from the change on the phone.
test("what a phone sets shows on somebody else's board: the status, the deadline and the stream's own fields", async () => {
  const board = await world.open(world.place("dev").path, { user: "owner", viewport: WIDE });
  await board.getByRole("button", { name: "Канбан" }).click();
  await card(board, "Новые").waitFor();

  const phone = await world.open(await chatPath(), { user: "admin", viewport: PHONE });
  await phone.getByRole("button", { name: "Статус: Новые" }).click();
  await phone.getByRole("dialog").getByRole("button", { name: "Проверка" }).click();
  await card(board, "Проверка").waitFor();
  await phone.getByRole("button", { name: "Статус: Проверка" }).waitFor();

  // The pattern fits whether or not a deadline is set, because only the words before the colon are
  // fixed.
  await phone.getByRole("button", { name: /^Дедлайн: / }).click();
  // It stands for whichever dialog is open when it is used, so it serves for the later openings as
  // well.
  const sheet = phone.getByRole("dialog");
  // Without a deadline the calendar opens at today, else maybe in the next month.
  await sheet.getByRole("button", { name: "Убрать дедлайн" }).click();
  await phone.getByRole("button", { name: "Дедлайн: Не установлен" }).click();
  // Now plus 24 hours (86,400,000 ms), written as a day in the time zone of the test runner. The
  // calendar's button must bear the same words. The match is exact because the name of the 1st is
  // also a part of the names of the 21st and the 31st.
  const tomorrow = new Date(Date.now() + 86_400_000);
  const day = new Intl.DateTimeFormat("ru", { day: "numeric", month: "long", year: "numeric" });
  await sheet.getByRole("button", { name: day.format(tomorrow), exact: true }).click();
  await sheet.getByLabel("Время").fill("18:30");
  // Looked at while the sheet is still open, so that the calendar and the time field are examined
  // too.
  expect(await findBarriers(phone)).toEqual([]);
  await sheet.getByRole("button", { name: "Сохранить" }).click();
  await card(board, "Проверка").getByText("Завтра, 18:30").waitFor();
  // The name of the button shows that the phone has the new deadline as well, and the click opens
  // the sheet again for the change without a line.
  await phone.getByRole("button", { name: "Дедлайн: Завтра, 18:30" }).click();

  // Without a line it is sent later, and nobody waits for that.
  await phone.context().setOffline(true);
  await sheet.getByLabel("Время").fill("19:30");
  await sheet.getByRole("button", { name: "Сохранить" }).click();
  await sheet.waitFor({ state: "detached" });
  await phone.getByRole("button", { name: "Дедлайн: Завтра, 19:30" }).waitFor();
  // Until here the sheet has closed and the phone shows 19:30 on its own account. The board can
  // learn of it only now, so the next wait proves that the change was kept and sent.
  await phone.context().setOffline(false);
  await card(board, "Проверка").getByText("Завтра, 19:30").waitFor();

  // Whoever looks at the details sees what is written there, and answers in kind.
  await card(board, "Проверка").getByRole("button", { name: TITLE }).click();
  await board.getByRole("button", { name: "Открыть детали чата" }).click();
  await phone.getByRole("button", { name: "Свойства чата" }).click();
  await phone.getByRole("textbox", { name: "Ветка" }).fill("feature/dark");
  await phone.keyboard.press("Enter");
  const branch = board.getByRole("textbox", { name: "Ветка" });
  // What stands in a textbox is its value and not text on the page, so it is polled instead of
  // being awaited with getByText.
  await expect.poll(() => branch.inputValue()).toBe("feature/dark");
  await board.getByRole("combobox", { name: "Важность" }).click();
  await board.getByRole("option", { name: "Высокая" }).click();
  // The way back: the board chose the value, and the phone, with the same details open, must show
  // it.
  await phone.getByRole("combobox", { name: "Важность" }).filter({ hasText: "Высокая" }).waitFor();
});

test("a number field keeps what is typed: a comma is a point, and neither the wheel nor words change it", async () => {
  // In en-US a comma parts thousands, so this is the locale in which 1,5 could most easily be
  // taken for 15.
  const page = await world.open(await chatPath(), {
    user: "owner",
    viewport: { width: 1920, height: 900 },
    locale: "en-US",
  });
  const watcher = await world.open(await chatPath(), {
    user: "admin",
    viewport: { width: 1920, height: 900 },
  });
  const hours = (where: Page) => where.getByLabel("Оценка, часов");
  // Selecting first makes the new text replace the old. The keys are pressed one by one, as a
  // person does it, since fill would put the whole text in at once.
  const type = async (text: string) => {
    await hours(page).selectText();
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  };
  await type("1,5");
  await expect.poll(() => hours(watcher).inputValue()).toBe("1,5");

  await hours(page).hover();
  await page.mouse.wheel(0, 100);
  // A change that must not happen can't be awaited, so the wheel gets 300 ms to do its work before
  // the focus moves on.
  await page.waitForTimeout(300);
  await page.keyboard.press("Tab");
  await type("24-30");
  await page.locator('[aria-label="Оценка, часов"][aria-invalid=true]').waitFor();
  await page.keyboard.press("Tab");
  // Leaving the field neither clears nor corrects the refused text; it stays to be put right.
  expect(await hours(page).inputValue()).toBe("24-30");
  // What comes later has seen what was saved before.
  await page.getByRole("textbox", { name: "Ветка" }).fill("fix/hours");
  await page.keyboard.press("Enter");
  await expect.poll(() => watcher.getByRole("textbox", { name: "Ветка" }).inputValue()).toBe("fix/hours");
  // Had the wheel moved the number, or had 24 been read out of 24-30, the watcher would show it by
  // now.
  expect(await hours(watcher).inputValue()).toBe("1,5");
});

test("what is typed in details that lie over a chat is saved there, and goes to nobody as a message", async () => {
  // At this width the details are a dialog that must be opened; at 1920 the other tests reach the
  // same fields without opening anything.
  const page = await world.open(await chatPath(), { user: "owner", viewport: { width: 1024, height: 768 } });
  const details = page.getByRole("dialog", { name: "Детали чата" });
  const title = details.getByRole("textbox", { name: "Название чата" });
  const openDetails = () => page.getByRole("button", { name: "Открыть детали чата" }).click();
  await page.getByRole("log").getByText("Макеты готовы").waitFor();
  await openDetails();
  // Matches a control in a field row only while its popup is open, so a count of 0 means that all
  // of them are closed.
  const statuses = details.locator("[data-slot=field-row] [aria-haspopup][aria-expanded=true]");
  const status = details.getByText("Статус", { exact: true });
  await status.click();
  await statuses.waitFor();
  await status.click();
  // A list that closes on the second click and at once opens again would pass an immediate check;
  // after half a second it is caught.
  await page.waitForTimeout(500);
  expect(await statuses.count()).toBe(0);
  // Only the label is clicked, so the keys reach the field only if the label hands it the focus.
  await details.getByText("Оценка, часов").click();
  await page.keyboard.type("16");
  await page.keyboard.press("Enter");
  expect(await details.getByLabel("Оценка, часов").inputValue()).toBe("16");

  await title.fill("Вечерняя тема");
  await page.keyboard.press("Escape");
  // Escape puts the old title back and leaves the details open, or the field could not be read
  // here.
  expect(await title.inputValue()).toBe(TITLE);
  await title.fill("Ночная тема");
  // A click in the chat, near the upper left corner of the log, closes the details. The title
  // typed just before was not confirmed with Enter, yet it must be saved.
  await page.getByRole("log").click({ position: { x: 40, y: 40 } });
  await details.waitFor({ state: "detached" });
  await page.locator("header").getByText("Ночная тема").waitFor();
  // Neither the number nor the titles may have ended up in the message field.
  expect(await field(page).inputValue()).toBe("");
});

test("a Londoner reads days as they are written there, and his weeks begin on Monday", async () => {
  const viewport = { width: 1920, height: 900 };
  const page = await world.open(await chatPath(), { user: "owner", viewport, locale: "en-GB" });
  // Day, short month, year. The month may have three or four letters, because en-GB writes
  // September as Sept.
  await page
    .getByRole("log")
    .getByText(/^\d{1,2} [A-Z][a-z]{2,3} \d{4}$/)
    .first()
    .waitFor();
  await page.getByTitle("Deadline", { exact: true }).hover();
  await page.getByRole("button", { name: "Change deadline" }).click();
  // A click needs exactly one match, so at this moment only one button of the dialog may have a
  // name that ends in a year.
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /\d{4}$/ })
    .click();
  await expect
    .poll(() => page.getByRole("dialog").getByRole("columnheader").first().textContent())
    .toBe("Mon");
});

test("a chat is put into a second stream and taken out again, and a refused change is told", async () => {
  const page = await world.open(await chatPath(), { user: "owner", viewport: { width: 1920, height: 900 } });
  const streams = page.getByRole("region", { name: "Команды", exact: true });
  await streams.getByRole("button", { name: "Добавить в команду" }).click();
  await page.getByRole("menuitem").first().click();
  // Tells that the second menu has taken the place of the first. Without this wait the next click
  // could still hit an entry of the first one.
  await page.getByRole("menuitem", { name: "Назад" }).waitFor();
  await page.getByRole("menuitem").nth(1).click();
  await expect.poll(() => streams.getByRole("listitem").count()).toBe(2);
  expect(await findBarriers(page)).toEqual([]);
  await streams.getByRole("listitem").last().hover();
  await streams.getByRole("listitem").last().getByTitle("Убрать из команды").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Убрать" }).click();
  await expect.poll(() => streams.getByRole("listitem").count()).toBe(1);

  // The viewer isn't in that one.
  const threadPath = (await chatPath()).replace(world.place("dev").path, "");
  const membership = `/as/sofya/client-api/streams/${world.place("dev").id}${threadPath}/streams`;
  await world.service.control("POST", membership, { stream_id: world.place("kitchen").id });
  await streams.getByText("Пробная кухня").waitFor();
  // The stream is named in the list but offers no button, since the viewer could not open it.
  expect(await streams.getByRole("listitem").getByRole("button", { name: "Пробная кухня" }).count()).toBe(0);

  const start = page.getByTitle("Дата начала", { exact: true });
  // The order matters: the first round saves the date that the dialog offers, and the second needs
  // that date to have something to remove.
  for (const action of ["Сохранить", "Убрать дату начала"]) {
    await start.hover();
    await page.getByRole("button", { name: "Изменить дату начала" }).click();
    await page.getByRole("dialog", { name: "Дата начала" }).getByRole("button", { name: action }).click();
    await page.getByRole("dialog", { name: "Дата начала" }).waitFor({ state: "detached" });
  }
  await page.getByText("Не установлена", { exact: true }).waitFor();

  // From here on every PATCH to the client interface is answered with 503. It comes last because
  // the steps before it need their saves to succeed.
  await world.service.control("POST", "/rules", {
    method: "PATCH",
    path: "/client-api/**",
    status: 503,
  });
  await page.getByTitle("Дедлайн", { exact: true }).hover();
  await page.getByRole("button", { name: "Изменить дедлайн" }).click();
  const editor = page.getByRole("dialog", { name: "Дедлайн" });
  await editor.getByLabel("Время").fill("10:15");
  await editor.getByRole("button", { name: "Сохранить" }).click();
  await editor.getByText("Не удалось сохранить").waitFor();
  // After a refusal the editor stays open with the typed time, so nothing has to be entered again.
  expect(await editor.getByLabel("Время").inputValue()).toBe("10:15");
});
