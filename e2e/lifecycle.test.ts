/*
 * Follows chats through their changes: pinning, archiving, leaving, deleting, being taken out and
 * asked in again, and moving into a stream. Often two people have the same chat open, so that a
 * test sees both what the one does and what reaches the other. Rules given to the service make it
 * refuse requests, and the browser is cut off for what happens without a line. The helpers at the
 * top reach the same actions by two ways, the open chat's menu and the right click on a row. The
 * tests share one world, opened before the first of them.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, pathOf, sidebarRow, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { withTimeToUndo } from "./withTimeToUndo.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();

/**
 * Looks only into the list of a team's chats, as the same title may also stand elsewhere on the
 * page.
 */
const chatRow = (page: Page, title: string) =>
  page.getByRole("region", { name: "Чаты команды" }).getByRole("row").filter({ hasText: title });

/** From the menu of the open chat. */
async function choose(page: Page, action: string) {
  await page.getByRole("button", { name: "Открыть детали чата" }).click();
  await page.getByRole("button", { name: "Действия с чатом" }).click();
  await page.getByRole("menuitem", { name: action }).click();
}

/**
 * Unlike choose, this works on a chat that needn't be open.
 */
async function chooseOnRow(page: Page, name: string, action: string) {
  await sidebarRow(page, name).click({ button: "right" });
  await page.getByRole("menuitem", { name: action }).click();
}

const confirm = (page: Page, question: string, answer: string) =>
  page.getByRole("alertdialog", { name: question }).getByRole("button", { name: answer }).click();

/** Nothing was taken from whoever leaves himself. */
async function seeDraftOffered(page: Page) {
  await page.getByText("Черновик сохранён", { exact: true }).waitFor();
  // Asked only after the notice about the draft has appeared: before that, a count of zero would
  // say nothing.
  expect(await page.getByText("Чат недоступен").count()).toBe(0);
}

test.each([
  ["light", WIDE],
  ["dark", WIDE],
  ["light", PHONE],
  ["dark", PHONE],
] as const)("everybody can use the dialogs and read the banners: %s, %o", async (colorScheme, viewport) => {
  const page = await world.open(world.place("team").path, { user: "owner", colorScheme, viewport });
  for (const action of ["Перенести в команду", "Покинуть чат", "Удалить чат"]) {
    await choose(page, action);
    await page.getByRole("button", { name: "Отмена" }).waitFor();
    // Polled, because a dialog that is still appearing may show barriers that are gone a moment
    // later.
    await expect.poll(() => findBarriers(page)).toEqual([]);
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Отмена" }).waitFor({ state: "detached" });
    // The next round starts from the plain chat, whatever Escape has left open.
    await page.reload();
  }
  await page.getByRole("log", { name: "Сообщения" }).waitFor();
  // Cutting the line is what brings up the banner, which is examined as the dialogs were.
  await page.context().setOffline(true);
  await page.getByText("Нет сети — изменения будут отправлены позже").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
});

test("an owner hands a group over to leave it, a member just leaves, and a chat of two is deleted", async () => {
  const page = await world.open(world.place("team").path, { user: "owner" });
  const kira = await world.open("/", { user: "kira" });
  // An unsent text is left in the field on purpose; seeDraftOffered looks for it after the
  // leaving.
  await field(page).fill("Недописанное");
  await choose(page, "Открепить чат");
  await page.getByRole("button", { name: "Действия с чатом" }).click();
  // The menu now offers the opposite action, which shows that the unpinning has taken effect. The
  // details are still open, so only the menu is opened again.
  await page.getByRole("menuitem", { name: "Закрепить чат" }).waitFor();
  await page.getByRole("menuitem", { name: "Покинуть чат" }).click();
  // An owner has to name a successor first; the button hands over and leaves in one step.
  await page.getByRole("radio", { name: "Вера" }).check();
  await page.getByRole("button", { name: "Передать и выйти" }).click();
  await sidebarRow(page, "Команда").waitFor({ state: "detached" });
  await expect.poll(() => pathOf(page)).toBe("/");
  await seeDraftOffered(page);
  await chooseOnRow(kira, "Команда", "Выйти из чата");
  await kira.getByRole("menu").waitFor({ state: "detached" });
  // The menu must be gone and the focus inside the dialog before it is answered; a dialog without
  // focus would fail here.
  await kira.getByRole("alertdialog").locator(":focus").waitFor();
  await confirm(kira, "Выйти из чата?", "Выйти");
  await sidebarRow(kira, "Команда").waitFor({ state: "detached" });

  const boris = await world.open(world.place("boris-chat").path, { user: "admin" });
  // Gives the other side something in this chat and keeps it open there, so that the deletion has
  // to reach an open page.
  await write(boris, "Ты здесь?");
  await page.goto(world.url + world.place("boris-chat").path);
  await chooseOnRow(page, "Борис", "Удалить чат");
  await confirm(page, "Удалить чат?", "Удалить");
  await page.getByText("Чат удалён", { exact: true }).waitFor();
  await sidebarRow(page, "Борис").waitFor({ state: "detached" });
  await expect.poll(() => pathOf(page)).toBe("/");
  // Nobody acts on this page: it has to learn by itself that the chat is gone.
  await boris.getByText("Чат не найден").waitFor();
});

test("what is done to a chat without a line goes out when it is back, and a new chat says that it doesn't", async () => {
  const page = await world.open(world.place("team").path, { user: "owner" });
  await page.getByRole("log", { name: "Сообщения" }).waitFor();
  // Menus, dialogs and the page behind the chat come after the first one, and not without a line.
  await page.waitForFunction(() => {
    const loaded = performance.getEntriesByType("resource").map(({ name }) => name);
    return ["services", "tools", "home"].every((file) => loaded.some((name) => name.includes(`/${file}-`)));
  });
  const sent: string[] = [];
  // Notes just the requests about pins and the archive, and from here on, so that loading the page
  // adds nothing.
  page.on("request", (request) => /pin|archive$/.test(request.url()) && sent.push(request.method()));
  await page.context().setOffline(true);
  // Pinned, unpinned and pinned again: in the end only the last state counts.
  for (const action of ["Закрепить", "Открепить", "Закрепить"]) await chooseOnRow(page, "Борис", action);
  await chooseOnRow(page, "Кира", "В архив");
  await sidebarRow(page, "Кира").waitFor({ state: "detached" });

  await page.getByRole("button", { name: "Добавить" }).click();
  await page.getByRole("menu").getByText("Чат", { exact: true }).click();
  await page.keyboard.type("софь");
  await page.getByRole("dialog", { name: "Новый чат" }).getByRole("button", { name: "Софья" }).click();
  // A new chat isn't queued as the changes above are; the dialog says that it has to be tried
  // again.
  await page.getByText("Нет сети — повторите, когда она появится").waitFor();
  await page.keyboard.press("Escape");
  expect(sent).toEqual([]);

  await page.context().setOffline(false);
  // Two requests for four actions: one for the pin, whose three steps have become one, and one for
  // the archive.
  await expect.poll(() => sent).toHaveLength(2);
  await page.waitForLoadState("networkidle");
  // After a reload the rows no longer show what the page merely assumed while it was offline.
  await page.reload();
  await sidebarRow(page, "Борис").click({ button: "right" });
  // The offer to unpin means that the chat is pinned, so the last of the three steps has won.
  await page.getByRole("menuitem", { name: "Открепить" }).waitFor();
  expect(await sidebarRow(page, "Кира").count()).toBe(0);
});

test("a chat that is gone is not shown from what was saved of it", async () => {
  const { id, path } = world.place("team");
  const page = await world.open(path, { user: "owner" });
  await write(page, "Я ненадолго");
  // The chat has to be left after it was shown, so that the client could have kept something of it
  // to show later.
  await page.getByRole("button", { name: "Закрыть чат" }).click();
  await message(page, "Я ненадолго").waitFor({ state: "detached" });
  // From now on the service denies that the chat exists, while the page still has it in its
  // history.
  await world.service.control("POST", "/rules", {
    path: `/client-api/chats/${id}`,
    times: 0,
    status: 404,
    error_code: "THREAD_NOT_FOUND",
  });
  await page.goBack();
  // The denial must win over the kept messages when Back leads to the chat again.
  await page.getByText("Чат не найден").waitFor();
});

test("who is taken out of a group and asked in again without its history has none of it, and hears all that is new", async () => {
  const { id, path } = world.place("team");
  const [anna, kira] = await Promise.all([
    world.open(path, { user: "owner" }),
    world.open(path, { user: "kira" }),
  ]);
  await write(anna, "До того");
  await message(kira, "До того").waitFor();
  // She doesn't have the chat open when she is taken out, so only the row in her sidebar can tell
  // of it.
  await kira.getByRole("button", { name: "Закрыть чат" }).click();
  await field(kira).waitFor({ state: "detached" });
  const chat = `/as/owner/client-api/chats/${id}`;
  // The list replaces the members; whoever isn't named in it, here the second person, is out.
  await world.service.control("PATCH", chat, {
    user_ids: ["owner", "admin", "ilya"].map((key) => world.place(key).id),
  });
  // The removal must have reached her before she is asked in again, or the two changes could look
  // like none.
  await sidebarRow(kira, "Команда").waitFor({ state: "detached" });
  await world.service.control("POST", `${chat}/users`, {
    user_ids: [world.place("kira").id],
    show_history: false,
  });
  await write(anna, "После");
  await sidebarRow(kira, "Команда").click();
  await message(kira, "После").waitFor();
  // The new message is already there, so the history would be too if she were given it.
  expect(await message(kira, "Доброе утро").count()).toBe(0);
  const isSeenTyping = () => kira.getByText("Анна печатает").first().isVisible();
  // Each look presses a key first, as the sign of typing fades: one that came too early would
  // never be seen again. The field therefore fills with exclamation marks until it succeeds.
  await expect.poll(() => field(anna).press("!").then(isSeenTyping), { interval: 300 }).toBe(true);
});

test("a chat moves into a stream, and whoever has it open goes with it", async () => {
  const [page, kira] = await Promise.all(
    ["owner", "kira"].map((user) => world.open(world.place("team").path, { user })),
  );
  // For the compiler, which can't tell that the list has two entries.
  if (!page || !kira) throw new Error("no page");
  await kira.getByRole("log", { name: "Сообщения" }).waitFor();
  // The service stumbles twice.
  await world.service.control("POST", "/rules", {
    path: "/client-api/chats/*/convert",
    times: 2,
    status: 503,
  });
  await choose(page, "Перенести в команду");
  await page.getByRole("combobox", { name: "Команда" }).click();
  await page.getByRole("option", { name: "Разработка" }).click();
  await page.getByRole("combobox", { name: "Статус" }).click();
  await page.getByRole("option", { name: "Проверка" }).click();
  // Pressed once, although the rule above makes the first two attempts fail: the client has to
  // repeat it by itself.
  await page.getByRole("button", { name: "Превратить" }).click();
  // The chat keeps its id and gets a place below the team, so the old address no longer fits.
  const newPath = `/teams/${world.place("dev").id}/chats/${world.place("team").id}`;
  // The second person has done nothing; her page must follow to the new address alone.
  for (const one of [page, kira]) await expect.poll(() => pathOf(one)).toBe(newPath);
  // The status chosen in the dialog came along with the move.
  await page.locator("header").getByText("Проверка").waitFor();
});

test("a deleted chat of a stream can be taken back; closing the page makes it final", async () => {
  const page = await world.open(world.place("dev").path, { user: "owner" });
  const title = "Тёмная тема кабинета";
  const removeFromList = async () => {
    await chatRow(page, title).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Удалить" }).click();
    // The row goes at once, while the deletion can still be taken back.
    await chatRow(page, title).waitFor({ state: "detached" });
  };
  // First from the list, with the chat closed: taking it back only has to restore the row.
  await withTimeToUndo(page, async () => {
    await removeFromList();
    await page.getByRole("button", { name: "Вернуть", exact: true }).click();
  });
  await chatRow(page, title).waitFor();

  await page.getByRole("button", { name: title, exact: true }).click();
  await page.waitForURL(/\/chats\//);
  // Remembered because taking the deletion back must lead to this very address again.
  const openPath = pathOf(page);
  await withTimeToUndo(page, async () => {
    await choose(page, "Удалить чат");
    await chatRow(page, title).waitFor({ state: "detached" });
    // Deleting the open chat leads to the page of its team, whose address has /teams/ where the
    // world's path has /streams/.
    await expect.poll(() => pathOf(page)).toBe(world.place("dev").path.replace("/streams/", "/teams/"));
    await page.getByRole("button", { name: "Вернуть", exact: true }).click();
  });
  await expect.poll(() => pathOf(page)).toBe(openPath);

  await removeFromList();
  // Nobody takes it back this time, and the reload ends the page that could still have offered to.
  await page.reload();
  // Another row of the list is waited for first. Without it the next line would already pass on a
  // list that is still empty.
  await chatRow(page, "Общий разговор").waitFor();
  await chatRow(page, title).waitFor({ state: "detached" });
});

test("a guest leaves the one chat that he was let into", async () => {
  const page = await world.open("/", { user: "guest" });
  await sidebarRow(page, "Вывеска для ярмарки").click();
  await choose(page, "Выйти из чата");
  // The question is refused once, and the chat has to stay usable: the next steps write into it.
  await confirm(page, "Выйти из чата?", "Отмена");
  await page.keyboard.press("Escape");
  await field(page).fill("Недописанное");
  // The second attempt goes by the row, so both ways to the same question are covered.
  await chooseOnRow(page, "Вывеска для ярмарки", "Выйти из чата");
  await confirm(page, "Выйти из чата?", "Выйти");
  await page.getByText("Вы вышли из чата", { exact: true }).waitFor();
  await seeDraftOffered(page);
  await sidebarRow(page, "Вывеска для ярмарки").waitFor({ state: "detached" });
  // With his one chat gone, the guest still gets the start page and not an error.
  await expect.poll(() => pathOf(page)).toBe("/");
});

test("the window counts what is unread, and says when the service is down", async () => {
  const page = await world.open("/", { user: "owner" });
  // A number in brackets stands before the name; which one depends on the world, so any will do.
  await expect.poll(() => page.title()).toMatch(/^\(\d+\) Quillo$/);
  const icon = page.locator('link[type="image/png"]').first();
  // An address that begins with data: means that the icon was drawn in the page and not loaded as
  // a file.
  await expect.poll(() => icon.getAttribute("href")).toMatch(/^data:image\/png/);

  // Reading from the service fails, but the client's own files lie outside this path and still
  // load.
  const rule = { path: "/client-api/**", method: "GET", times: 0, status: 503 };
  await world.service.control("POST", "/rules", rule);
  await page.goto(world.url + world.place("dev").path);
  const notice = page.getByText("Сервер недоступен — показаны последние данные");
  await notice.waitFor();
  await world.service.control("DELETE", "/rules");
  // Starts to wait before anything is clicked, as the notice may go away by itself as soon as the
  // rule is lifted.
  const isOver = notice.waitFor({ state: "detached" });
  // Any other answer ends it too, and nothing is left to click.
  await Promise.race([isOver, page.getByRole("status").getByRole("button", { name: "Повторить" }).click()]);
  await isOver;
});
