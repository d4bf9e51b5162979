/*
 * Checks that what was typed into names, settings and forms survives the ways in which a field
 * disappears: Back, a finger pulling a sheet down, a change of width, a reload, a look at another
 * page. The helpers at the top find fields by their labels and imitate fingers. Two worlds are
 * opened once and shared by the tests, one of them of the registry kind for workspaces and agents.
 * The tests use phone pages where touch matters and wide ones elsewhere.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { pathOf, sidebarRow } from "./chatPage.ts";
import { holdFinger } from "./holdFinger.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { moveFingers } from "./moveFingers.ts";
import { PICTURE } from "./picture.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();
/** Here workspaces have a record of their own, and agents. */
const registry = await openJourneyWorld({ kind: "registry" });

const openPhone = (path: string) =>
  world.open(path, { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
/**
 * Run inside the page, so the call doesn't wait for a navigation: Back may just close a sheet or a
 * menu here.
 */
const goBack = (page: Page) => page.evaluate(() => history.back());
/**
 * The exact name matters, as a short label such as "Имя" would otherwise match longer ones that
 * contain it.
 */
const textbox = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name });

/** Takes the top of a sheet. */
async function pullDown(page: Page) {
  // The sheet's upper edge is measured, since its height depends on its content. With an edge at
  // 300 the finger goes through 310, 370 and 510, that is 200 pixels down.
  const { y = 0 } = (await page.getByRole("dialog").boundingBox()) ?? {};
  await moveFingers(
    page,
    [10, 70, 210].map((by) => [{ x: 195, y: y + by }]),
  );
}

/** Two fingers enlarge what is between them. */
const spread = (page: Page) =>
  moveFingers(
    page,
    [20, 40, 60, 80, 100].map((by) => [-by, by].map((x) => ({ x: 195 + x, y: 400 }))),
  );

test("what a phone's Back or a finger closes has saved what was typed there", async () => {
  const page = await openPhone(world.place("team").path);
  const sheet = page.getByRole("dialog");
  for (const [name, close] of [
    ["Пекарня", goBack],
    ["Булочная", pullDown],
  ] as const) {
    await button(page, "Открыть детали чата").tap();
    await page.getByTitle("Изменить название").tap();
    await textbox(page, "Название чата").fill(name);
    await close(page);
    // Only when the sheet is gone does the header tell something: the name there can no longer be
    // confused with the field's.
    await sheet.waitFor({ state: "detached" });
    await page.locator("header").getByText(name).waitFor();
  }

  // A page is left as a sheet is.
  await page.goto(world.url);
  // There is no button for saving in this walk: the new name is typed, Back is pressed, and the
  // list before must show it.
  await page.getByRole("link", { name: "Настройки" }).tap();
  await button(page, /Анна/).first().tap();
  await button(page, "Изменить имя").tap();
  await textbox(page, "Имя").fill("Жанна");
  await goBack(page);
  await button(page, /Жанна/).first().waitFor();
});

test("a phone's Back closes the menu of a held app, and makes an enlarged picture's page small again", async () => {
  const page = await openPhone("/apps");
  const menu = page.getByRole("menu");
  // A touch that is held opens the menu, as a right click would on a desk.
  await holdFinger(button(page, "Табло"), menu);
  await goBack(page);
  await menu.waitFor({ state: "detached" });
  // Back was used up by the menu; had it also left the page, the path would be another.
  expect(pathOf(page)).toBe("/apps");

  await page.goto(`${world.url}/profile`);
  await page.getByLabel("Фото профиля").setInputFiles(PICTURE);
  await button(page, "Готово").tap();
  await button(page, "Открыть фото").tap();
  const viewer = page.getByRole("dialog", { name: "Просмотр медиа" });
  await viewer.waitFor();
  // The scale of the visual viewport is 1 at normal size and grows when two fingers enlarge the
  // page.
  const isEnlarged = () => page.evaluate(() => (window.visualViewport?.scale ?? 1) > 1);
  // The fingers start at 175 and 215 and end at 95 and 295, so their distance grows from 40 to 200
  // pixels.
  await spread(page);
  await expect.poll(isEnlarged).toBe(true);
  await goBack(page);
  await viewer.waitFor({ state: "detached" });
  await expect.poll(isEnlarged).toBe(false);
  // It stays so, and whoever needs the page larger still gets it.
  await page.waitForTimeout(1500);
  expect(await isEnlarged()).toBe(false);
  await spread(page);
  await expect.poll(isEnlarged).toBe(true);
});

test("a window that gets narrow, or wide again, keeps what is typed", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  // Losses are gathered and compared at the end, so one failing run names each field and width
  // that lost something.
  const lost: string[] = [];
  // Goes narrow and then wide, and so leaves the window wide for the next step. The half second
  // gives the layout time to change before it is looked at.
  const turn = async (what: string, isThere: () => Promise<boolean>) => {
    for (const size of [PHONE, WIDE]) {
      await page.setViewportSize(size);
      await page.waitForTimeout(500);
      if (!(await isThere())) lost.push(`${what}, ${size.width}`);
    }
  };
  const type = async (name: string, text: string) => {
    const typed = textbox(page, name);
    await typed.fill(text);
    // A field that keeps its value but is hidden counts as lost too, so both are asked.
    await turn(name, async () => (await typed.isVisible()) && (await typed.inputValue()) === text);
  };

  await button(page, "Создать").click();
  await type("Название чата", "Печь для выставки");

  // Loading the page anew closes the field that the step before left open.
  await page.goto(`${world.url}/profile`);
  await button(page, "Изменить username").click();
  await type("Username", "anna_maria");
  await page.goto(`${world.url}/profile`);
  await button(page, "Изменить имя").click();
  await type("Имя", "Жанна");

  for (const path of ["/profile/wallet", "/billing"]) {
    await page.goto(world.url + path);
    await button(page, /^Ввести промокод/).click();
    await type("Код", "BONUS");
  }

  await page.goto(`${world.url}/billing/purchase`);
  await page.getByText("Другое количество").click();
  // Nothing is typed here; what must stay is the chosen other amount, which the sum on the button
  // shows.
  const pay = button(page, /^Оплатить 83,3/);
  await pay.waitFor();
  await turn("Оплатить", () => pay.isVisible());
  expect(lost).toEqual([]);
});

test("a new team's texts are there when the phone has dropped the page, until they are discarded", async () => {
  const page = await openPhone("/teams/new");
  await textbox(page, "Название команды").fill("Выставка");
  await page.reload();
  // Polled, because the field may be drawn before the kept text is put into it.
  await expect.poll(() => textbox(page, "Название команды").inputValue()).toBe("Выставка");
  await button(page, "Отменить").tap();
  await page.reload();
  await textbox(page, "Название команды").waitFor();
  // After discarding, a reload must not bring the old text back. The field is waited for first,
  // and then read once.
  expect(await textbox(page, "Название команды").inputValue()).toBe("");
});

test("the settings of a workspace and of an agent keep what wasn't saved while one looks elsewhere", async () => {
  // The agent's id is asked from the service as the owner, since the path of its settings needs
  // it.
  const { agents } = (await registry.service.control("GET", "/as/owner/client-api/agents")) as {
    agents: { id: number }[];
  };
  const page = await registry.open(`/agents/${agents[0]?.id}/settings`, { user: "owner" });
  const change = async (name: string, elsewhere: string) => {
    const typed = textbox(page, name);
    // The saved value is noted before typing, so that discarding can be checked against it
    // afterwards.
    const saved = await typed.inputValue();
    await typed.fill("Двор и соседи");
    await sidebarRow(page, elsewhere).click();
    // The other chat has to be really open before going back, or the settings might never have
    // been left.
    await page.getByRole("log").waitFor();
    await goBack(page);
    await typed.waitFor();
    expect(await typed.inputValue()).toBe("Двор и соседи");
    await button(page, "Отменить").click();
    // Discarding gives the saved value again and so leaves the settings as they were found.
    await expect.poll(() => typed.inputValue()).toBe(saved);
  };
  await change("Название", "Весь офис");
  await page.goto(`${registry.url}/profile`);
  await button(page, "Настройки Соседи").click();
  await change("Название тимы", "День двора");
});

test("a deadline can be set after an update of the client, without a reload", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  await button(page, "Создать").click();
  await textbox(page, "Название чата").fill("Печь для выставки");
  // What the client loads ahead must have arrived, because from the next step on each request for
  // a file under /assets/ fails.
  await page.waitForLoadState("networkidle");
  // The new version has other files.
  await page.context().route(/\/assets\//, (route) => route.fulfill({ status: 404 }));
  await button(page, /^Дедлайн/).click();
  await page.getByRole("dialog", { name: "Дедлайн" }).getByRole("table").waitFor();
  // The name typed before the files vanished must still stand in the form behind the dialog.
  expect(await textbox(page, "Название чата").inputValue()).toBe("Печь для выставки");
});
