import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, pathOf, write } from "./chatPage.ts";
import { holdFinger } from "./holdFinger.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { withTimeToUndo } from "./withTimeToUndo.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld({ apps: true });

const appOf = (page: Page) => page.frameLocator("iframe");
const seePath = (page: Page, path: string) => expect.poll(() => pathOf(page)).toBe(path);

test("a sleeping app is found, wakes up, and leads anywhere without losing what was typed in it", async () => {
  const page = await world.open("/", { user: "owner" });
  const app = appOf(page);
  const note = app.getByLabel("Заметка");
  await page.getByTestId("sidebar-unified-row").first().waitFor();
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox", { name: "Поиск" }).fill("Календарь отпусков");
  await page
    .getByRole("option", { name: /Календарь отпусков/ })
    .first()
    .click();
  await page.getByText("Приложение просыпается…").waitFor();
  await world.service.control("POST", "/apps/sleeper", { do: "wake_done" });
  await app.getByText("Здравствуйте, Анна!").waitFor();
  await note.fill("Отпуск в июле");

  const appPath = `/installed-apps/${world.place("sleeper").id}`;
  const chat = world.place("team").path;
  for (const path of [chat, world.place("dev").path, "/profile", "/settings", "/billing", "/"]) {
    await seePath(page, appPath);
    await app.getByLabel("Адрес в мессенджере").fill(path);
    await app.getByRole("button", { name: "Открыть адрес" }).click();
    await page.waitForURL((url) => url.pathname !== appPath);
    await page.locator('[data-app-surface-live="minimized"]').waitFor({ state: "attached" });
    await page.goBack();
    expect(await note.inputValue()).toBe("Отпуск в июле");
  }
  // The chat of a team comes to the app.
  await app.getByLabel("Адрес в мессенджере").fill(world.place("dev-1").path);
  await app.getByRole("button", { name: "Открыть адрес" }).click();
  const widget = page.getByRole("complementary", { name: /^Виджет чата: / });
  await widget.waitFor();
  await write(page, "Отпуск одобрен");
  await page.keyboard.press("Alt+KeyK");
  await widget.waitFor({ state: "detached" });
  await page.keyboard.press("Alt+KeyK");
  await widget.waitFor();
  await page.getByRole("button", { name: "Закрыть чат" }).click();
  await field(page).waitFor({ state: "detached" });
  await seePath(page, appPath);

  await page.getByRole("button", { name: "Закрыть приложение" }).click();
  await seePath(page, "/");
  await page.locator("iframe").waitFor({ state: "detached" });
});

test("an app keeps what is typed in it while its settings are open, and so do they", async () => {
  const page = await world.open(`/installed-apps/${world.place("running").id}`, { user: "owner" });
  const noteOf = (name: string) =>
    page.getByRole("region", { name, exact: true }).frameLocator("iframe").getByLabel("Заметка");
  const app = noteOf("Меню дня");
  const settings = noteOf("Настройки — Меню дня");
  await app.fill("Суп дня");
  await page.getByRole("button", { name: "Действия", exact: true }).click();
  await page.getByRole("menuitem", { name: "Настройки" }).click();
  await settings.fill("Без соли");
  await page.getByTestId("sidebar-unified-row").first().click();
  await field(page).waitFor();
  await page.goBack();
  expect(await settings.inputValue()).toBe("Без соли");

  await page
    .getByTestId("rail-app-tile")
    .and(page.getByLabel(/^Меню дня/))
    .click();
  expect(await app.inputValue()).toBe("Суп дня");
  await page.getByRole("button", { name: "Действия", exact: true }).click();
  await page.getByRole("menuitem", { name: "Настройки" }).click();
  expect(await settings.inputValue()).toBe("Без соли");
  await page.getByRole("button", { name: "Закрыть настройки" }).click();
  expect(await app.inputValue()).toBe("Суп дня");
});

test("an app is stopped with its progress told, and its owner sees to who may use it", async () => {
  const { id } = world.place("running");
  const page = await world.open(`/installed-apps/${id}`, { user: "owner" });
  const choose = async (entry: string) => {
    await page.getByRole("button", { name: "Действия", exact: true }).click();
    await page.getByRole("menuitem", { name: entry }).click();
  };
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  const stopping = { path: `/client-api/apps/installed/${id}/stop`, hold: true };
  const rule = (await world.service.control("POST", "/rules", stopping)) as { id: string };
  await choose("Остановить");
  await page.getByText("Останавливаем «Меню дня»…").waitFor();
  await world.service.control("POST", `/rules/${rule.id}/release`);
  await page.getByText("«Меню дня» остановлено").waitFor();
  await page.getByText("Приложение остановлено", { exact: true }).waitFor();

  await choose("О приложении");
  const details = page.getByRole("dialog", { name: "Меню дня" });
  await details.getByText("Остановлено").waitFor();
  const rights = details.getByRole("button", { name: /^Права/ });
  await details.getByRole("button", { name: "Права Илья: Пользоваться" }).click();
  await page.getByRole("menuitemradio", { name: "Управлять" }).click();
  await details.getByRole("button", { name: "Права Илья: Управлять" }).waitFor();
  await details.getByRole("button", { name: "Убрать" }).first().click();
  await expect.poll(() => rights.count()).toBe(1);
  const revoke = details.getByRole("button", { name: "Отозвать" });
  await revoke.last().click();
  await expect.poll(() => revoke.count()).toBe(2);
  await page.getByText("Ссылки-приглашения ещё действуют").waitFor();
  await page
    .getByRole("region", { name: /^Уведомления/ })
    .getByRole("button", { name: "Отозвать" })
    .click();
  await expect.poll(() => revoke.count()).toBe(0);
});

test("a choice on an app's card is sent to it, and its answer shows", async () => {
  await world.service.control("PUT", "/script", { answers: true, speed: 10 });
  const page = await world.open(world.place("bot-chat").path, { user: "owner" });
  const card = page.getByTestId("qlo-card");
  const dish = (name: string, pressed: boolean) => card.getByRole("button", { name, pressed });
  await dish("Борщ", false).click();
  await dish("Борщ", true).waitFor();
  // The app has changed its card.
  await dish("Паста", false).click();
  await dish("Борщ", false).waitFor();
  await dish("Паста", true).waitFor();
});

test("an app writes into the field, and gives back the words that it has replaced", async () => {
  const page = await world.open(world.place("team").path, { user: "owner" });
  await field(page).fill("Мои слова");
  const attach = page.getByRole("button", { name: "Прикрепить" });
  await attach.click();
  await page.getByRole("menuitem", { name: "Помощник" }).click();
  await withTimeToUndo(page, async () => {
    for (const name of ["Написать в поле", "Дописать", "Приложить файл", "Закрыть"]) {
      await appOf(page).getByRole("button", { name, exact: true }).click();
    }
    await page.locator("iframe").waitFor({ state: "detached" });
    expect(await field(page).inputValue()).toBe("Текст из приложения\nи ещё немного");
    await page.getByTitle("note.txt").waitFor();
    await page.getByRole("button", { name: "Вернуть", exact: true }).click();
  });
  await expect.poll(() => field(page).inputValue()).toContain("Мои слова");

  await attach.click();
  await page.getByRole("menuitem", { name: "Поделиться приложением" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Меню дня" }).click();
  await message(page, "Меню дня").getByRole("button", { name: "Открыть" }).waitFor();
});

test("an app that is removed elsewhere closes here", async () => {
  const { id } = world.place("running");
  const page = await world.open(`/installed-apps/${id}`, { user: "owner" });
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  await world.service.control("DELETE", `/as/owner/client-api/apps/installed/${id}`);
  await page.locator("iframe").waitFor({ state: "detached" });
  await seePath(page, "/");
});

test("an app in a window of its own is open only there, which closes when the app is removed", async () => {
  const appPath = `/installed-apps/${world.place("running").id}`;
  const page = await world.open(appPath, { user: "owner" });
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  const opened = page.waitForEvent("popup");
  await page.getByRole("button", { name: "Открыть в отдельном окне" }).click();
  const own = await opened;
  await appOf(own).getByText("Здравствуйте, Анна!").waitFor();
  await appOf(own).getByLabel("Заметка").fill("Суп дня");

  // What it leads to is in the main window, or it would close with what is typed there.
  for (const path of [world.place("team").path, "/"]) {
    await appOf(own).getByLabel("Адрес в мессенджере").fill(path);
    await appOf(own).getByRole("button", { name: "Открыть адрес" }).click();
    await seePath(page, path);
  }
  // Another app lies over it, and goes again without the window.
  await appOf(own)
    .getByLabel("Адрес в мессенджере")
    .fill(`/installed-apps/${world.place("assistant").id}`);
  await appOf(own).getByRole("button", { name: "Открыть адрес" }).click();
  const back = own.getByRole("button", { name: "Вернуть в основное окно (приложение перезапустится)" });
  const closing = own.getByRole("button", { name: "Закрыть приложение" });
  await closing.waitFor();
  expect(await back.count()).toBe(0);
  await closing.click();
  await back.waitFor();
  expect(await appOf(own).getByLabel("Заметка").inputValue()).toBe("Суп дня");

  await page.getByRole("button", { name: /^Маркетплейс/ }).click();
  const tile = page.getByTestId("market-app-tile").filter({ hasText: "Меню дня" });
  await tile.getByRole("button", { name: "Открыть" }).click();
  expect([pathOf(page), await page.locator("iframe").count()]).toEqual(["/market", 0]);

  await own.getByRole("button", { name: "Действия", exact: true }).click();
  await own.getByRole("menuitem", { name: "Удалить" }).click();
  await own.getByRole("alertdialog").getByRole("button", { name: "Удалить" }).click();
  await expect.poll(() => own.isClosed()).toBe(true);
  await tile.getByRole("button", { name: "Запустить" }).waitFor();
});

test("a link to an app opens it over the chat, which is there again when the app closes", async () => {
  const chat = world.place("team");
  const page = await world.open(chat.path, { user: "owner" });
  await field(page).waitFor();
  await page.getByRole("button", { name: "Меню дня" }).first().click();
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  await page.getByRole("button", { name: "Закрыть приложение" }).click();
  await field(page).waitFor();
  expect(pathOf(page)).toBe(chat.path);

  const opened = page.waitForEvent("popup");
  await page.getByRole("button", { name: "Открыть в отдельном окне" }).click();
  const own = await opened;
  const id = world.place("running").id;
  const link = (name: string, id: string) => `[${name}](${world.url}/apps/installed/${id}/menu)`;
  const elsewhere = world.place("kira-chat").path;
  const text = `${link("меню", id)}, ${link("чужое", id.replace(/.{4}$/, "0000"))} и [Кира](${world.url}${elsewhere})`;
  await world.service.control("POST", "/messages", { thread: chat.id, user: "kira", text });

  await own.getByRole("link", { name: "чужое" }).click();
  await own.getByText("Нет доступа к приложению").waitFor();
  expect(pathOf(own)).toBe(chat.path);
  await own.getByRole("link", { name: "меню" }).click();
  await appOf(own).getByText("Здравствуйте, Анна!").waitFor();
  await seePath(own, `/installed-apps/${id}`);
  await own.getByRole("button", { name: "Закрыть приложение" }).click();
  await seePath(own, chat.path);
  await field(own).waitFor();

  // Here it would cover the chat, with no way back.
  await own.getByRole("link", { name: "Кира" }).click();
  await seePath(page, elsewhere);
  expect(pathOf(own)).toBe(chat.path);
});

test("an app in a window of its own that is the last one becomes the main window, with what is typed there", async () => {
  const page = await world.open(`/installed-apps/${world.place("running").id}`, { user: "owner" });
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  const opened = page.waitForEvent("popup");
  await page.getByRole("button", { name: "Открыть в отдельном окне" }).click();
  const own = await opened;
  const note = appOf(own).getByLabel("Заметка");
  await note.fill("Суп дня");
  await page.close();
  await own.getByRole("button", { name: "Вернуть в основное окно" }).click();
  await own.getByTestId("sidebar-unified-row").first().click();
  await field(own).waitFor();
  await own.goBack();
  await note.waitFor();
  expect(await note.inputValue()).toBe("Суп дня");
});

test("an app that tries all it must not do gets nothing", async () => {
  const page = await world.open(`/apps/installed/${world.place("running").id}/attack`, { user: "owner" });
  const app = appOf(page);
  const result = (count: number) =>
    app.getByRole("status").getByText(new RegExp(`^Получено: \\d+ из ${count}$`));
  await result(36).waitFor();
  expect(await app.locator(".got").allInnerTexts()).toEqual([]);

  // Nor when it has led its frame to another origin.
  const [frame] = page.frames().filter((frame) => frame.url().includes("/attack"));
  const other = await world.service.control(
    "GET",
    `/as/owner/client-api/apps/installed/${world.place("assistant").id}`,
  );
  const { dns_name } = (other as { installation: { dns_name: string } }).installation;
  await frame?.evaluate((address) => location.assign(address), `http://${dns_name}/attack?left`);
  await result(2).waitFor();
  expect(await app.locator(".got").allInnerTexts()).toEqual([]);
});

test("a paid app is bought at its new price, and shared with a chat", async () => {
  const page = await world.open("/market", { user: "owner" });
  const balance = async () =>
    Number(
      ((await world.service.control("GET", "/as/owner/client-api/billing")) as { balance: string }).balance,
    );
  const before = await balance();
  const tile = page.getByTestId("market-app-tile").filter({ hasText: "Опросы" });
  const question = page.getByRole("alertdialog");
  const buy = question.getByRole("button", { name: "Купить" });
  await tile.getByRole("button", { name: "Купить" }).click();
  await question.getByText("1 500 токенов").waitFor();
  await world.service.control("POST", "/apps/app-polls", { price: 1700 });
  await buy.click();
  await question.getByText("«Опросы» теперь стоит 1 700 токенов. Купить по новой цене?").waitFor();
  expect(await balance()).toBe(before);
  await buy.click();
  await appOf(page).getByText("Здравствуйте, Анна!").waitFor();
  expect(await balance()).toBe(before - 1700);

  await page.getByRole("button", { name: "Действия" }).click();
  await page.getByRole("menuitem", { name: "Поделиться" }).click();
  await page.getByRole("button", { name: "Поделиться в чате" }).click();
  const sharing = page.getByRole("dialog", { name: "Поделиться «Опросы»" });
  await sharing.getByRole("option", { name: /^Кира/ }).click();
  await sharing.getByRole("button", { name: /^Отправить/ }).click();
  await page.getByText("Отправлено в 1 из 1").waitFor();
});

test("a stack made by dragging is on the phone, where a long press puts apps into it", async () => {
  const [page, phone] = await Promise.all([
    world.open("/", { user: "owner" }),
    world.open("/apps", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true }),
  ]);
  const tile = (name: string) =>
    page.getByTestId("rail-app-tile").and(page.getByLabel(name, { exact: true }));
  const middleOf = async (name: string) => {
    const { x, y, width, height } = (await tile(name).boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    return [x + width / 2, y + height / 2] as const;
  };
  // Until then the apps still find their places.
  await page.getByRole("button", { name: /^Стопка «Склад»/ }).waitFor();
  await page.mouse.move(...(await middleOf("Почта")));
  await page.mouse.down();
  await page.mouse.move(...(await middleOf("Билдер")), { steps: 3 });
  await page.mouse.up();
  await page.getByLabel("Название стопки").fill("Переписка");
  await page.keyboard.press("Enter");

  await phone.getByRole("button", { name: "Переписка" }).click();
  const folder = phone.getByRole("dialog", { name: "Переписка" });
  await folder.getByRole("button", { name: "Почта" }).waitFor();
  await folder.getByRole("button", { name: "Разобрать папку" }).click();
  await tile("Почта").waitFor();

  // The finger leaves the phone above the menu, from which it must not choose.
  await holdFinger(phone.getByRole("button", { name: "Табло" }), phone.getByRole("menu"));
  await phone.getByRole("menuitem", { name: "В папку" }).click();
  await phone.getByRole("menuitem", { name: "Склад" }).click();
  await tile("Табло").waitFor({ state: "detached" });
});

test("an offer is accepted in a second browser", async () => {
  const [page, other] = await Promise.all([
    world.open("/", { user: "owner" }),
    world.open("/market/transfers", { user: "admin" }),
  ]);
  const tileOn = (page: Page) => page.getByTestId("rail-app-tile").and(page.getByLabel(/^Меню дня/));
  await tileOn(page).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Передать…" }).click();
  const dialog = page.getByRole("dialog", { name: "Передать «Меню дня»" });
  await dialog.getByRole("button", { name: /^Кому/ }).click();
  await page.getByRole("option", { name: "Борис" }).click();
  await dialog.getByLabel("Цена, токенов").fill("300");
  await dialog.getByRole("button", { name: "Предложить" }).click();

  const offer = other.getByRole("article").filter({ hasText: "Анна предлагает вам установку «Меню дня»" });
  await offer.getByRole("checkbox", { name: "Домены установки" }).uncheck();
  await offer.getByRole("button", { name: "Принять за 300 токенов" }).click();
  await offer.waitFor({ state: "detached" });
  await world.service.control("POST", "/clock", { advance: 5000 });
  await other.getByText("Передача завершена: «Меню дня»").waitFor();
  await tileOn(other).waitFor();
  await tileOn(page).waitFor({ state: "detached" });
  expect(await tileOn(other).count()).toBe(1);
});
