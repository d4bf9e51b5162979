import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, describe, expect, test } from "vitest";
import { field, message, retries, sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { readWritten } from "./readWritten.ts";

const ANSWERED = "Встреча переезжает";
const DRAFT = "Недописанное";

const planFile = join(await mkdtemp(join(tmpdir(), "words-")), "план.txt");
afterAll(() => rm(dirname(planFile), { recursive: true }));

const world = await openJourneyWorld();
const chat = () => world.place("team");

const answered = (page: Page) =>
  page.getByRole("log", { name: "Сообщения" }).getByRole("group").filter({ hasText: ANSWERED }).first();

async function open(page: Page) {
  await page.goto(world.url + chat().path);
  await answered(page).waitFor();
  return page;
}
const openAsAnna = async () => open(await world.open("/", { user: "owner" }));

/** Menus come after the first page: nothing has been asked for in two seconds. */
async function allIsLoaded(page: Page) {
  let known = -1;
  await expect
    .poll(
      async () => {
        const before = known;
        known = await page.evaluate(() => performance.getEntriesByType("resource").length);
        return known === before;
      },
      { interval: 2000 },
    )
    .toBe(true);
}

const POST = { method: "POST", path: "/client-api/chats/*/messages" };
const arrived = () => readWritten(world, "team");
const refuse = (times: number) => world.service.control("POST", "/rules", { ...POST, times, status: 503 });

async function startAnswer(page: Page) {
  await answered(page).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Ответить", exact: true }).click();
}

/** A text, a reply and a file, one right after the other, and the beginning of something else. */
async function write(page: Page) {
  await field(page).fill("Просто слова");
  await field(page).press("Enter");
  await startAnswer(page);
  await field(page).fill("Мой ответ");
  await field(page).press("Enter");
  await page.getByRole("button", { name: "Прикрепить" }).click();
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("menuitem", { name: "Файл" }).click();
  await writeFile(planFile, "План");
  await (await choosing).setFiles(planFile);
  await field(page).fill("Вот файл");
  await field(page).press("Enter");
  await field(page).fill(DRAFT);
}

/** Until then a message has no time, though it says only after a while that it is still being sent. */
const isSent = (page: Page) =>
  expect.poll(() => page.locator("[data-status-footer]:not(:has(time, button))").count()).toBe(0);

/** Sends again what waits for it; then each message is there once, and the draft where it was. */
async function expectAll(page: Page, waiting: number) {
  await expect.poll(() => retries(page).count()).toBe(waiting);
  for (let left = waiting - 1; left >= 0; left--) {
    await retries(page).first().press("Enter");
    await expect.poll(() => retries(page).count()).toBe(left);
    await isSent(page);
  }
  await expect.poll(arrived).toContain("Вот файл [план]");
  await isSent(page);
  expect(await arrived()).toEqual(["Просто слова", "↩ Мой ответ", "Вот файл [план]"]);
  expect(await field(page).inputValue()).toBe(DRAFT);
}

test("a cut line: everything goes out by itself when it is back", async () => {
  const page = await openAsAnna();
  await allIsLoaded(page);
  await page.context().setOffline(true);
  await write(page);
  await expect.poll(() => retries(page).count()).toBe(3);
  // Sent, as far as its writer knows. Nobody deletes it before it is read.
  await page.waitForTimeout(500);
  await rm(planFile);
  await page.context().setOffline(false);
  await expectAll(page, 0);
});

test("a phone that ends the page without a line: everything goes out at the next start, also of two tabs at once", async () => {
  const page = await openAsAnna();
  const phone = page.context();
  await allIsLoaded(page);
  await phone.setOffline(true);
  await write(page);
  await expect.poll(() => retries(page).count()).toBe(3);
  await Promise.all([page.waitForEvent("crash"), page.goto("chrome://crash").catch(() => {})]);
  await page.close();
  await phone.setOffline(false);
  const [here, elsewhere] = [await phone.newPage(), await phone.newPage()];
  await Promise.all([elsewhere.goto(world.url), open(here)]);
  await expectAll(here, 0);
});

test("a refused request: one can send again", async () => {
  const page = await openAsAnna();
  await refuse(3);
  await write(page);
  await expectAll(page, 3);
});

test("a refused correction leaves the message alone that was begun behind it", async () => {
  const page = await openAsAnna();
  await field(page).fill("В час");
  await field(page).press("Enter");
  await expect.poll(arrived).toEqual(["В час"]);
  await isSent(page);
  const rule = { method: "PATCH", path: "/client-api/**", status: 403, times: 1 };
  await world.service.control("POST", "/rules", rule);
  await field(page).press("ArrowUp");
  await page.keyboard.type(" дня");
  await page.keyboard.press("Enter");
  await page.keyboard.type("Кто с нами?", { delay: 50 });
  await page.getByText("Не удалось изменить сообщение").waitFor();
  expect(await field(page).inputValue()).toBe("Кто с нами?");
});

test("a click on another chat: what had no time to go goes all the same", async () => {
  const page = await openAsAnna();
  let speedUp = () => {};
  const slowness = new Promise<void>((resolve) => {
    speedUp = resolve;
  });
  await page.route("**/chats/*/messages", async (route) => {
    if (route.request().method() === "POST") await slowness;
    await route.continue();
  });
  await write(page);
  await page.getByRole("button", { name: /^Борис/ }).click();
  await page.locator("header").getByText("Борис", { exact: true }).waitFor();
  expect(await field(page).inputValue()).toBe("");
  speedUp();
  await expect.poll(arrived).toHaveLength(3);
  await page.goBack();
  await answered(page).waitFor();
  await expectAll(page, 0);
});

describe("an expired session", () => {
  async function signIn(page: Page) {
    await page.getByLabel("Номер телефона").fill("9000000001");
    await page.keyboard.press("Enter");
    await page.getByLabel("Код из SMS").waitFor();
    await page.keyboard.type("123456");
  }

  async function openSignedIn() {
    const page = await world.open(chat().path, { timezoneId: "Europe/Moscow" });
    await page.getByRole("button", { name: "Веб, В браузере" }).click();
    await signIn(page);
    await answered(page).waitFor();
    // For a few seconds a page takes the end of a session for a late echo of the one before.
    await page.reload();
    await answered(page).waitFor();
    return page;
  }

  const revoked = { access: "revoke", refresh: "revoke", workspace: "revoke" };
  const expire = () => world.service.control("POST", "/tokens", { user: "owner", ...revoked });

  test("who signs in again finds it all", async () => {
    const page = await openSignedIn();
    await refuse(3);
    await write(page);
    await expect.poll(() => retries(page).count()).toBe(3);
    // Else the draft may be the first to find the session expired, and lead away from what is pressed next.
    await allIsLoaded(page);
    await expire();
    await retries(page).last().press("Enter");
    await page.waitForURL("**/login*");
    await signIn(page);
    await answered(page).waitFor();
    await expectAll(page, 3);
  });

  test("who signs in again beside another chat sees in the list where a message waits for him", async () => {
    const page = await openSignedIn();
    await refuse(1);
    await field(page).fill("Просто слова");
    await field(page).press("Enter");
    await retries(page).waitFor();
    await sidebarRow(page, "Кира").click();
    await page.locator("header").getByText("Кира", { exact: true }).waitFor();
    await expire();
    await page.reload();
    await page.waitForURL("**/login*");
    await signIn(page);
    await sidebarRow(page, "Команда").getByLabel("Есть не отправленные сообщения").waitFor();
  });

  test("a correction that it kept from the service goes out when its writer signs in again", async () => {
    const page = await openSignedIn();
    await field(page).fill("В час");
    await field(page).press("Enter");
    await expect.poll(arrived).toEqual(["В час"]);
    await isSent(page);
    await field(page).press("ArrowUp");
    await page.keyboard.type(" дня");
    // Whatever else the page asks for after that would lead away from the field.
    await allIsLoaded(page);
    await expire();
    await page.keyboard.press("Enter");
    await page.waitForURL("**/login*");
    await allIsLoaded(page);
    await signIn(page);
    await expect.poll(arrived).toEqual(["В час дня"]);
  });
});

test("words that are deleted right before the page is left are no draft on other devices", async () => {
  const [phone, laptop] = [await openAsAnna(), await openAsAnna()];
  const rowOnLaptop = () => sidebarRow(laptop, "Команда").textContent();
  await sidebarRow(laptop, "Кира").click();
  await allIsLoaded(phone);
  await field(phone).fill(DRAFT);
  await expect.poll(rowOnLaptop).toContain(DRAFT);
  await field(phone).fill("");
  await phone.goto("about:blank");
  await expect.poll(rowOnLaptop).not.toContain(DRAFT);
});

test("words that were changed, deleted or sent while a slow line saved them don't come back by another tab", async () => {
  const page = await openAsAnna();
  const other = await open(await page.context().newPage());
  await sidebarRow(other, "Кира").click();
  await allIsLoaded(other);
  const slowness = { method: "PUT", path: "/client-api/**/composer_draft", times: 0, delay_ms: 700 };
  await world.service.control("POST", "/rules", slowness);
  const isSaving = () => page.waitForRequest((request) => request.method() === "PUT");
  const expectToStay = async (text: string) => {
    const seen = new Set<string>();
    for (let i = 0; i < 25; i++) {
      seen.add(await field(page).inputValue());
      await page.waitForTimeout(100);
    }
    expect([...seen]).toEqual([text]);
  };

  for (const left of ["Едем", ""]) {
    await Promise.all([isSaving(), field(page).fill("Едем в пятницу")]);
    await field(page).fill(left);
    await expectToStay(left);
  }
  await Promise.all([isSaving(), field(page).fill("Едем в субботу")]);
  await field(page).press("Enter");
  await expectToStay("");
  await field(page).fill("Или нет");
  await field(page).press("Enter");
  await expect.poll(arrived).toEqual(["Едем в субботу", "Или нет"]);

  // What another device has really changed arrives.
  await field(page).fill("Купи чай");
  const phone = await openAsAnna();
  await expect.poll(() => field(phone).inputValue()).toBe("Купи чай");
  await field(phone).fill("Купи чай и хлеб");
  await expect.poll(() => field(page).inputValue()).toBe("Купи чай и хлеб");
});

test("who is taken out of a chat or a stream while he writes there gets his words", async () => {
  const as = (user: string, method: string, path: string, body?: Record<string, unknown>) =>
    world.service.control(method, `/as/${user}/client-api/${path}`, body) as Promise<{
      users: { id: string; name: string; role?: string }[];
      admins: { id: string; type: string }[];
    }>;
  const [office, room, { id: design }] = [
    world.place("crowd"),
    world.place("guestroom"),
    world.place("design"),
  ];
  const { users } = await as("owner", "GET", `chats/${office.id}`);
  const { admins } = await as("owner", "GET", `streams/${design}`);
  const thread = `streams/${design}/threads/${room.id}`;
  const inThread = (await as("owner", "GET", thread)).users;
  const anna = users.find(({ name }) => name === "Анна")?.id;
  const head = users.find(({ role }) => role === "OWNER")?.id ?? "";
  const designer = admins.find(({ type }) => type === "OWNER")?.id ?? "";
  const without = (list: typeof users, left?: string) => ({
    user_ids: list.flatMap(({ id, name }) => (id === left || name === left ? [] : id)),
  });

  const removals = [
    ["owner", office, () => as(head, "PATCH", `chats/${office.id}`, without(users, anna))],
    ["guest", room, () => as(designer, "PATCH", thread, without(inThread, "Глеб"))],
    ["owner", room, () => as(designer, "DELETE", `streams/${design}/users/${anna}`)],
  ] as const;
  for (const [user, { path }, remove] of removals) {
    const page = await world.open(path, { user, permissions: ["clipboard-read", "clipboard-write"] });
    await allIsLoaded(page);
    await field(page).fill(DRAFT);
    await remove();
    await page.getByRole("button", { name: "Копировать", exact: true }).click();
    await page.getByText("Скопировано").waitFor();
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(DRAFT);
    await page.context().close();
  }
});

interface Fiber {
  stateNode: unknown;
  memoizedProps: unknown;
  alternate: Fiber | null;
  child: Fiber | null;
  sibling: Fiber | null;
}

/** React tells its developer tools of every commit; an element that was drawn in it has new props. */
function watchDrawnElements(): void {
  const visit = (fiber: Fiber) => {
    const { stateNode, memoizedProps, alternate } = fiber;
    if (stateNode instanceof Element && memoizedProps !== alternate?.memoizedProps) {
      stateNode.dispatchEvent(new Event("drawn", { bubbles: true }));
    }
    if (fiber.child === alternate?.child) return;
    for (let child = fiber.child; child; child = child.sibling) visit(child);
  };
  const hook = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_: number, root: { current: Fiber }) => visit(root.current),
  };
  Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook });
}

test("a letter draws the composer, and nothing of the messages, the header or the lists", async () => {
  const page = await world.open("/", { user: "owner" });
  await page.addInitScript(watchDrawnElements);
  await open(page);
  await allIsLoaded(page);
  await field(page).fill(DRAFT);
  const drawn = await page.evaluate(async () => {
    const times = new Map<Element, number>();
    document.addEventListener("drawn", ({ target }) => {
      if (target instanceof Element) times.set(target, (times.get(target) ?? 0) + 1);
    });
    const letters = " слово";
    // With no pause, so that no answer of the service comes between them.
    for (const letter of letters) {
      document.execCommand("insertText", false, letter);
      await Promise.resolve();
    }
    // What was due anyway is drawn with the first letter.
    const again = [...times].filter(([, count]) => count > 1).map(([element]) => element);
    return {
      fieldPerLetter: (times.get(document.activeElement ?? document.body) ?? 0) / letters.length,
      others: again
        .filter((it) => !it.closest("[data-testid=composer]"))
        .map((it) => it.outerHTML.slice(0, 200)),
    };
  });
  expect(drawn).toEqual({ fieldPerLetter: 1, others: [] });
});

test("what is typed after a click beside the field, or after a search, belongs to the open chat", async () => {
  const page = await openAsAnna();
  const { keyboard } = page;
  await field(page).pressSequentially("раз");
  await page.getByRole("button", { name: "Работа" }).click();
  await keyboard.type(", два");
  await page.getByRole("button", { name: "Поиск", exact: true }).first().click();
  await page.getByRole("combobox").fill("мост");
  await keyboard.press("Escape");
  await page.getByRole("combobox").waitFor({ state: "detached" });
  await keyboard.type(", три");
  await expect.poll(() => field(page).inputValue()).toBe("раз, два, три");

  // In a menu a letter finds an entry.
  await answered(page).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Ответить", exact: true }).waitFor();
  await keyboard.type("к");
  expect(await field(page).inputValue()).toBe("раз, два, три");
});

test("what is typed while another chat opens goes into that one", async () => {
  const page = await openAsAnna();
  await field(page).fill("вклеено");
  for (const keys of ["Control+a", "Control+x"]) await field(page).press(keys);
  await field(page).fill(DRAFT);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 6 });
  await sidebarRow(page, "Кира").click();
  await page.keyboard.type("one");
  await page.keyboard.press("Enter");
  await page.keyboard.type("two ");
  await page.keyboard.press("Control+v");
  await message(page, "one").waitFor();
  await expect.poll(() => field(page).inputValue()).toBe("two вклеено");
  await sidebarRow(page, "Команда").click();
  await expect.poll(() => field(page).inputValue()).toBe(DRAFT);
});
