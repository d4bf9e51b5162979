import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { openWorld, PHONE, type TestWorld } from "./world.ts";

let world: TestWorld;
beforeAll(async () => {
  world = await openWorld();
});
afterAll(() => world?.stop());
beforeEach(() => world.service.control("POST", "/reset"));

const ANNA = "9000000001";
const BORIS = "9000000002";
const VERA = "9000000003";
const NEWCOMER = "9000000005";

async function sendCodeTo(page: Page, phone: string) {
  await page.getByLabel("Номер телефона").fill(phone);
  await page.keyboard.press("Enter");
  await page.getByLabel("Код из SMS").waitFor();
}

async function signIn(page: Page, phone: string) {
  await sendCodeTo(page, phone);
  await page.keyboard.type("123456");
}

async function openSignedIn(phone: string): Promise<Page> {
  const page = await world.open("/login", { timezoneId: "Europe/Moscow" });
  await page.getByRole("button", { name: "Веб, В браузере" }).click();
  await signIn(page, phone);
  return page;
}

const seeName = (page: Page, name: string) =>
  page.getByRole("button", { name: "Изменить имя" }).filter({ hasText: name }).waitFor();

/** Whoever comes in, or changes the account, begins on the start page. */
async function openAccount(page: Page, name: string) {
  await page.waitForURL(`${world.url}/`);
  await page.getByRole("link", { name: /^(Профиль|Настройки)$/ }).click();
  await seeName(page, name);
}

async function leaveAccount(page: Page) {
  await page.getByRole("button", { name: "Выйти из аккаунта" }).click();
  await page.getByRole("button", { name: "Выйти", exact: true }).click();
}

async function chooseAccount(page: Page, name: string) {
  await page.getByRole("button", { name: "Аккаунты" }).click();
  await page.getByRole("button", { name }).click();
}

test("a newcomer signs in on a phone with the keyboard alone, after a wrong code", async () => {
  const page = await world.open("/login", { viewport: PHONE, timezoneId: "Europe/Moscow" });
  await page.getByRole("button", { name: "Веб, В браузере" }).waitFor();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.locator("input:focus").waitFor();
  await page.keyboard.type(NEWCOMER);
  await page.keyboard.press("Enter");

  await page.getByLabel("Код из SMS").waitFor();
  await page.keyboard.type("000000");
  await page.getByText("Неверный код. Осталось попыток: 4").waitFor();
  await page.locator("input:focus").waitFor();
  await page.keyboard.type("123456");

  await page.getByLabel("Имя").waitFor();
  expect(await page.getByRole("button").allTextContents()).toEqual(["Начать"]);
  await page.keyboard.press("Enter");
  await page.getByText("Введите имя").waitFor();
  await page.keyboard.type("Нина");
  await page.keyboard.press("Enter");
  await page.getByRole("link", { name: "Настройки" }).click();
  await page.getByText("Нина", { exact: true }).first().waitFor();
  await page.context().close();
});

test("somebody who came for a page gets there after signing in", async () => {
  const page = await world.open("/chats/42?tab=files", { timezoneId: "Europe/Moscow" });
  await page.waitForURL("**/login?next=%2Fchats%2F42");
  await page.getByRole("button", { name: "Веб, В браузере" }).click();
  await sendCodeTo(page, VERA);
  await page.keyboard.type("123456");
  await page.waitForURL("**/chats/42");
  await page.context().close();
});

test("two accounts: adding, changing one's mind, switching, and leaving one after the other", async () => {
  const page = await openSignedIn(ANNA);
  await openAccount(page, "Анна");
  await chooseAccount(page, "Добавить аккаунт");
  await page.getByRole("button", { name: "Вернуться в аккаунт Анна" }).click();
  await openAccount(page, "Анна");

  await chooseAccount(page, "Добавить аккаунт");
  await page.getByRole("button", { name: "Вернуться в аккаунт Анна" }).waitFor();
  await signIn(page, BORIS);
  await openAccount(page, "Борис");
  await chooseAccount(page, "Анна");
  await openAccount(page, "Анна");

  await leaveAccount(page);
  await openAccount(page, "Борис");
  await leaveAccount(page);
  await page
    .getByLabel("Номер телефона")
    .or(page.getByRole("button", { name: "Веб, В браузере" }))
    .waitFor();
  expect(new URL(page.url()).pathname).toBe("/login");
  await page.context().close();
});

test("signing out in one tab ends the session in the other", async () => {
  const page = await openSignedIn(ANNA);
  await openAccount(page, "Анна");
  const other = await page.context().newPage();
  await other.goto(`${world.url}/me`);
  await openAccount(other, "Анна");
  await leaveAccount(page);
  await Promise.all([page, other].map((tab) => tab.waitForURL("**/login*")));
  await other.reload();
  await other
    .getByLabel("Номер телефона")
    .or(other.getByRole("button", { name: "Веб, В браузере" }))
    .waitFor();
  await page.context().close();
});

test("a session that the service has ended meanwhile leaves the other saved account alone", async () => {
  const page = await openSignedIn(BORIS);
  await openAccount(page, "Борис");
  await chooseAccount(page, "Добавить аккаунт");
  await signIn(page, VERA);
  await openAccount(page, "Вера");
  // For a few seconds a page takes the end of a session for a late echo of the one before.
  await page.reload();
  await seeName(page, "Вера");
  await world.service.control("POST", "/tokens", { user: "member", access: "revoke", refresh: "revoke" });
  await leaveAccount(page);
  await page.getByRole("button", { name: "Вернуться в аккаунт Борис" }).click();
  await openAccount(page, "Борис");
  await page.context().close();
});

test("a deleted account is gone here and on the service", async () => {
  const page = await openSignedIn(VERA);
  await openAccount(page, "Вера");
  await page.getByRole("button", { name: "Удалить аккаунт" }).click();
  await page.getByRole("button", { name: "Удалить навсегда" }).click();
  await page.getByText("Аккаунт удалён").waitFor();
  await page.waitForURL("**/login");
  await sendCodeTo(page, VERA);
  await page.keyboard.type("123456");
  // The number belongs to nobody now, so a new account begins.
  await page.getByLabel("Имя").waitFor();
  await page.context().close();
});

/** Everything that the browser keeps for the site, as text. */
const readStorage = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const found: unknown[] = [Object.entries(localStorage), Object.entries(sessionStorage)];
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    for (const { name = "" } of await indexedDB.databases()) {
      const database = await result(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        const rows = database.transaction(store).objectStore(store);
        const [keys, values] = await Promise.all([result(rows.getAllKeys()), result(rows.getAll())]);
        for (const value of values) if (value?.blob instanceof Blob) found.push(await value.blob.text());
        found.push(name, store, keys, values);
      }
      database.close();
    }
    for (const name of await caches.keys()) {
      const cache = await caches.open(name);
      for (const request of await cache.keys())
        found.push(name, request.url, await (await cache.match(request))?.text());
    }
    return JSON.stringify(found);
  });

const SECRET = "сова летит в полночь";

/** What an evening of typing, searching and attaching leaves behind; the reload takes it into the stores. */
async function leaveTraces(page: Page) {
  await page.evaluate(async (secret) => {
    const now = Date.now();
    const persisted = (state: object) => JSON.stringify({ state, version: 0 });
    const local: Record<string, string> = {
      "qlo:thread-drafts": persisted({ drafts: { "default:1": { text: secret, updatedAt: now } } }),
      "qlo:thread-edit-drafts": persisted({ drafts: { "default:1:2": { text: secret, updatedAt: now } } }),
      "ui.sidebar.activity": persisted({
        byTeam: { default: { 1: { lastActivity: now, previewText: secret, previewTs: now } } },
      }),
      "qlo.card.userState.v1": JSON.stringify({ 7: { rev: 1, form: { field: secret }, touchedAt: now } }),
      "ui.search.recent": JSON.stringify([secret]),
      "qlo.search.recent.v1": JSON.stringify([secret]),
      "qlo:bridge-drafts": JSON.stringify({ 1: secret }),
      "qlo:broadcast-recipients": JSON.stringify({ 1: secret }),
      "qlo.large-uploads.v1": JSON.stringify([{ fileName: secret }]),
      "qlo:lastLocation": `/search?q=${secret}`,
    };
    for (const [key, value] of Object.entries(local)) localStorage.setItem(key, value);
    sessionStorage.setItem("qlo-thread-outbox-v1", secret);
    await new Promise((resolve) => {
      const opening = indexedDB.open("QLOOutboxFiles", 1);
      opening.onupgradeneeded = () => opening.result.createObjectStore("files", { keyPath: "clientId" });
      opening.onsuccess = () => {
        const writing = opening.result.transaction("files", "readwrite");
        writing.objectStore("files").put({ clientId: "1", createdAt: now, files: [], note: secret });
        writing.oncomplete = () => resolve(opening.result.close());
      };
    });
  }, SECRET);
  await page.reload();
  expect(await readStorage(page)).toContain(SECRET);
}

const reloadAndRead = async (page: Page) => {
  await page.waitForTimeout(1500);
  const before = await readStorage(page);
  await page.reload();
  await page.waitForTimeout(500);
  return before + (await readStorage(page));
};

test("nothing of an account stays in the browser after a sign-out", async () => {
  const page = await openSignedIn(ANNA);
  await openAccount(page, "Анна");
  await leaveTraces(page);
  await seeName(page, "Анна");
  await expect.poll(() => readStorage(page), { timeout: 10_000 }).toContain("Разработка");
  await leaveAccount(page);
  await page.waitForURL("**/login*");

  const left = await reloadAndRead(page);
  for (const trace of [SECRET, "Разработка", "Анна", ANNA]) expect(left).not.toContain(trace);
  await page.context().close();
});

test("nothing that was written in one account reaches the next", async () => {
  const page = await openSignedIn(ANNA);
  await openAccount(page, "Анна");
  await chooseAccount(page, "Добавить аккаунт");
  await signIn(page, BORIS);
  await openAccount(page, "Борис");
  await leaveTraces(page);
  await seeName(page, "Борис");
  await expect.poll(() => readStorage(page), { timeout: 10_000 }).toContain("qlo-rq-ru-");
  const borisCache = /qlo-rq-ru-[\w-]+/.exec(await readStorage(page))?.[0] ?? "";
  await chooseAccount(page, "Анна");
  await openAccount(page, "Анна");

  const left = await reloadAndRead(page);
  for (const trace of [SECRET, borisCache]) expect(left).not.toContain(trace);
  await page.context().close();
});
