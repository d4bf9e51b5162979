import { mkdtemp, open, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { buildFolder } from "../scripts/builds.ts";
import { WEB_HOSTS } from "../src/shared/config/deployment.ts";
import { isInFirefox } from "./browser.ts";
import { field, message, messages, pathOf, sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PICTURE } from "./picture.ts";
import { HOSTS, serveOnHosts } from "./servedSite.ts";

let build = "";
beforeEach(({ skip }) => {
  skip(isInFirefox, "Only Chromium can be told where hosts are");
  build = buildFolder();
});
const world = await openJourneyWorld({
  apps: true,
  media_port: 0,
  hosts: HOSTS,
  serve: (service) => serveOnHosts(service, () => build),
});

/** In bytes. It takes seven parts. */
const LARGE = 202_000_000;

const chat = () => world.place("boris-chat").path;

async function attach(page: Page, file: string | typeof PICTURE, as: string) {
  await page.getByRole("button", { name: "Прикрепить" }).click();
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("menuitem", { name: as }).click();
  await (await choosing).setFiles(file);
}

const isSent = (page: Page, text: string) =>
  message(page, text)
    .getByRole("img", { name: /Отправлено|Доставлено|Прочитано/ })
    .waitFor();

test.each([WEB_HOSTS.main, WEB_HOSTS.test])(
  "at %s one signs in, and is still there after a reload",
  async (host) => {
    const page = await world.open("/favicon.ico", { timezoneId: "Europe/Moscow" });
    await page.goto(`https://${host}/login`);
    await page.getByRole("button", { name: "Веб, В браузере" }).click();
    await page.getByLabel("Номер телефона").fill("9000000001");
    await page.keyboard.press("Enter");
    await page.getByLabel("Код из SMS").fill("123456");
    await sidebarRow(page, "Кира").waitFor();
    await page.reload();
    await sidebarRow(page, "Кира").waitFor();
    expect(page.url()).toBe(`https://${host}/`);
  },
);

test("a picture that was sent is there after a reload and on the next device, and its words are no draft", async () => {
  const page = await world.open(chat(), { user: "owner" });
  await attach(page, PICTURE, "Фото или видео");
  const saving = page.waitForRequest(/composer_draft$/);
  await field(page).pressSequentially("Вот вид с моря");
  await saving;
  await field(page).press("Enter");
  await isSent(page, "Вот вид с моря");
  // The draft ends a moment later.
  await page.waitForTimeout(2000);
  const phone = await world.open(chat(), { user: "owner" });
  await page.reload();
  for (const device of [page, phone]) {
    const picture = message(device, "Вот вид с моря").getByRole("button", { name: "red" }).getByRole("img");
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
    expect(await picture.getAttribute("src")).toContain(HOSTS.media);
    expect(await field(device).inputValue()).toBe("");
  }
});

test("a large file goes to the storage in parts, and is saved again as it was", async () => {
  const folder = await mkdtemp(join(tmpdir(), "quillo-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, "съёмка.bin");
  const file = await open(path, "w");
  await file.write("Конец", LARGE);
  await file.close();
  const page = await world.open(chat(), { user: "owner" });
  const parts: string[] = [];
  page.on("request", (request) => request.method() === "PUT" && parts.push(new URL(request.url()).host));
  await attach(page, path, "Файл");
  await page.getByRole("button", { name: "Отправить сообщение" }).click();
  await isSent(page, "съёмка.bin");
  expect(parts.filter((host) => host === HOSTS.media)).toHaveLength(7);
  const [saved] = await Promise.all([
    page.waitForEvent("download"),
    messages(page).getByRole("button", { name: "съёмка.bin" }).click(),
  ]);
  expect((await readFile(await saved.path())).subarray(LARGE).toString()).toBe("Конец");
});

test("an app opens on a host of its own, and knows who looks at it", async () => {
  const page = await world.open(`/installed-apps/${world.place("running").id}`, { user: "owner" });
  await page.frameLocator("iframe").getByText("Здравствуйте, Анна!").waitFor();
  const [, app] = page.frames();
  expect(app?.url()).toMatch(/^https:\/\/\w+\.app\.quillo\.example\//);
  expect(await app?.evaluate(() => document.cookie)).toMatch(/^qlo[\da-f]{32}=/);
});

test("a payment leads to the bank, and back", async () => {
  const page = await world.open("/billing/purchase", { user: "owner" });
  const [bank] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: /^Оплатить \d/ }).click(),
  ]);
  await bank.waitForURL(`https://${HOSTS.bank}/**`);
  await bank.getByRole("button", { name: "Оплатить", exact: true }).click();
  await bank.waitForURL(`${world.url}/**`);
  for (const tab of [bank, page]) await tab.getByRole("heading", { name: "Оплата прошла" }).waitFor();
});

test("after an update the first click on a page leads there, and back to what was just written", async () => {
  const page = await world.open(chat(), { user: "owner" });
  await messages(page).first().waitFor();
  await page.waitForLoadState("networkidle");
  // Its pages are the same, in files of other names.
  build = buildFolder("registry");
  await field(page).pressSequentially("Допишу потом");
  await page.getByRole("button", { name: "Маркет" }).click();
  await page.getByRole("heading", { name: "Маркет" }).waitFor();
  expect(pathOf(page)).toBe("/market");
  await page.goBack();
  await expect.poll(() => field(page).inputValue()).toBe("Допишу потом");
  expect(pathOf(page)).toBe(chat());
});
