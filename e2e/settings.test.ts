import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { ADD_ACCOUNT, SEARCHED_ROWS } from "@/pages/settings/sections";
import type { UpdateState } from "@/shared/lib/desktop/contract";
import { pathOf } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PICTURE } from "./picture.ts";
import { followRussian } from "./russianWords.ts";
import { withTimeToUndo } from "./withTimeToUndo.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld({ inWholeBrowser: true });

const nameOf = (page: Page) => page.getByRole("button", { name: "Изменить имя" });
/** The section that is being read. */
const marked = (page: Page) =>
  page.getByRole("navigation", { name: "Разделы настроек" }).locator('[aria-current="page"]');
const focused = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));

test("by the keyboard alone one changes who one is for others, and takes a name back", async () => {
  const page = await world.open("/profile", { user: "owner" });
  const { keyboard } = page;
  const rename = async (name: string) => {
    await nameOf(page).press("Enter");
    await keyboard.type(name);
    await keyboard.press("Enter");
  };
  await rename("Анна2");
  await page.getByText("Используйте только буквы, пробелы и дефисы").waitFor();
  await keyboard.press("Escape");
  expect(await nameOf(page).textContent()).toBe("Анна");
  expect(await focused(page)).toBe("Изменить имя");

  await world.service.control("POST", "/rules", {
    method: "PATCH",
    path: "/client-api/users/*",
    status: 500,
  });
  await rename("Жанна");
  await page.getByText("Ошибка обновления профиля").waitFor();
  expect(await page.getByRole("textbox", { name: "Имя" }).inputValue()).toBe("Жанна");

  await withTimeToUndo(page, async () => {
    await keyboard.press("Enter");
    await page.getByRole("button", { name: "Отменить" }).press("Enter");
  });
  await expect.poll(() => nameOf(page).textContent()).toBe("Анна");
  expect(await focused(page)).toBe("Изменить имя");
  await rename("Анна-Мария");
  await page.getByText("Сохранено").waitFor();

  await page.getByRole("button", { name: "Изменить username" }).press("Enter");
  const username = page.getByRole("textbox", { name: "Username" });
  await username.fill("@Vera_Karavay");
  await keyboard.press("Enter");
  await page.getByRole("alert").getByText("Этот username занят").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await username.fill("@Anna_Maria");
  await keyboard.press("Enter");
  await username.waitFor({ state: "detached" });
  await page.getByRole("navigation").getByText("@anna_maria").waitFor();

  await page.getByLabel("Фото профиля").setInputFiles(PICTURE);
  const before = await page.locator("main img").first().getAttribute("src");
  await page.getByRole("button", { name: "Готово" }).press("Enter");
  await expect.poll(() => page.locator("main img").first().getAttribute("src")).not.toBe(before);

  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.getByRole("button", { name: "Моя визитка" }).press("Enter");
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("Назад");
  await keyboard.press("Shift+Tab");
  await keyboard.press("Enter");
  await page.getByText("Ссылка скопирована").waitFor();
  const link = await page.evaluate(() => navigator.clipboard.readText());

  await keyboard.press("Escape");
  await expect.poll(() => pathOf(page)).toBe("/");
  await page.context().close();
  const other = await world.open(new URL(link).pathname, { user: "admin" });
  await expect.poll(() => pathOf(other)).toMatch(/^\/chats\//);
  await other.getByTestId("sidebar-unified-row").filter({ hasText: "Анна-Мария" }).first().waitFor();
});

test("a setting is found by its name, and holds after a reload", async () => {
  const page = await world.open("/profile", { user: "owner" });
  await page.context().grantPermissions(["notifications"]);
  const { keyboard } = page;
  const radio = (name: string) => page.getByRole("radio", { name });
  const find = async (text: string) => {
    await page.getByRole("textbox", { name: "Поиск по настройкам" }).fill(text);
    await keyboard.press("Enter");
  };
  await find("последнего");
  await page.locator(".settings-flash", { hasText: "Время последнего визита" }).waitFor();
  await radio("Все").focus();
  await keyboard.press("ArrowLeft");
  await expect.poll(() => radio("Никто").isChecked()).toBe(true);

  await find("тема");
  await radio("Как в системе").focus();
  await keyboard.press("ArrowLeft");
  await find("отправки");
  await page.getByRole("switch", { name: "Звук новых сообщений" }).press("Space");
  expect(await page.getByRole("switch", { name: "Звук отправки сообщений" }).isChecked()).toBe(false);
  const unblocked = page.waitForResponse((response) => response.request().method() === "DELETE");
  await page.getByRole("button", { name: "Разблокировать: Виталий" }).press("Enter");
  await unblocked;
  await page.getByText("Вы никого не заблокировали").waitFor();

  await page.reload();
  await page.getByRole("button", { name: /^Внешний вид Тёмная/ }).waitFor();
  await page.getByRole("button", { name: "Уведомления Включены · без звука" }).waitFor();
  await page.getByRole("button", { name: "Заблокированные Никого" }).waitFor();
  expect(await radio("Никто").isChecked()).toBe(true);
  expect(await page.evaluate(() => document.documentElement.className)).toContain("dark");
  expect(await findBarriers(page)).toEqual([]);
  await radio("Тёмная").press("Escape");
  await expect.poll(() => pathOf(page)).toBe("/");
});

test("the whole screen turns English, but for what people wrote", async () => {
  const page = await world.open("/favicon.png", { user: "owner" });
  const findRussianTexts = followRussian(page);
  await page.goto(`${world.url}/profile/appearance`);
  const russian = page.getByRole("radio", { name: "Русский" });
  await russian.waitFor();
  expect(await findRussianTexts()).toContain("Внешний вид");
  await russian.press("ArrowRight");
  await page.getByRole("heading", { name: "Appearance" }).waitFor();
  expect(await findRussianTexts()).toEqual([]);

  await page.getByRole("button", { name: "Close settings" }).click();
  const rows = page.getByTestId("sidebar-unified-row");
  await rows.filter({ hasText: "Команда" }).first().click();
  await page.getByRole("button", { name: "Open chat details" }).first().click();
  await page.getByRole("region", { name: "Members" }).getByRole("listitem").first().waitFor();
  expect(await findRussianTexts()).toEqual([]);

  await page.goto(world.url + world.place("dev").path);
  await page.getByText("Assignee").first().waitFor();
  expect(await findRussianTexts()).toEqual([]);
});

test("each setting that can be searched for has its row, which lights up", async () => {
  const page = await world.open("/login", { user: "owner" });
  await page.addInitScript(() => {
    const state: UpdateState = {
      status: "available",
      currentVersion: "4.0.2",
      version: "4.1.0",
      auto: false,
    };
    // Firefox makes none up for machines without sound.
    const speakers = { kind: "audiooutput", deviceId: "speakers", groupId: "", label: "" } as MediaDeviceInfo;
    navigator.mediaDevices.enumerateDevices = async () => [speakers];
    const files = { bytes: 3 * 1024 ** 3, count: 1 };
    const usage = {
      totalBytes: files.bytes,
      count: 1,
      settings: { limitBytes: 5 * 1024 ** 3, keepMs: null },
      byKind: { image: files, video: files, audio: files, other: files },
    };
    window.qloDesktop = {
      isDesktop: true,
      loginItem: { get: async () => false, set: async (isOn) => isOn },
      updates: {
        get: async () => state,
        check: async () => state,
        download: async () => state,
        setAuto: async (auto) => ({ ...state, auto }),
        install: async () => false,
        onState: () => () => {},
      },
      mediaCache: { stats: async () => usage, clear: async () => usage, setSettings: async () => usage },
    };
  });
  const labels = (isWallet: boolean) =>
    SEARCHED_ROWS.filter(({ sectionId }) => (sectionId === "wallet") === isWallet).map(({ label }) => label);
  const findMissing = async (sought: string[]) => {
    const rows = await page.locator("main [data-settings-row]").all();
    const shown = await Promise.all(rows.map((row) => row.getAttribute("data-settings-row")));
    return sought.filter((label) => !shown.includes(label));
  };
  await page.goto(`${world.url}/profile/app`);
  // The last section stays in sight while those above it load.
  const heading = page.getByRole("heading", { name: "Приложение", exact: true });
  await expect.poll(() => findMissing(labels(false))).toEqual([ADD_ACCOUNT]);
  await expect.poll(async () => (await heading.boundingBox())?.y ?? 999).toBeLessThan(700);
  await page.getByRole("textbox", { name: "Поиск по настройкам" }).fill("промокод");
  await page.keyboard.press("Enter");
  await page.locator(".settings-flash", { hasText: "Ввести промокод" }).waitFor();
  await expect.poll(() => findMissing(labels(true))).toEqual([]);

  // The first one clears the search.
  await page.keyboard.press("Escape");
  expect(pathOf(page)).toBe("/billing");
  await page.getByRole("button", { name: "Назад в настройки" }).press("Enter");
  await page.getByRole("switch", { name: "Обновлять автоматически" }).waitFor();
  await expect.poll(() => marked(page).getAttribute("aria-label")).toBe("Кошелёк");
  await page.getByRole("button", { name: "Настройки тимы" }).press("Enter");
  await page.getByRole("button", { name: "Добавить команду" }).waitFor();
});

test("a shortcut that is pressed shows its row, and does what it does elsewhere", async () => {
  const page = await world.open("/profile/hotkeys", { user: "owner" });
  const lit = page.locator(".settings-flash");
  await page.getByText("Предыдущий чат или команда").waitFor();
  // What is read is told by the place on the screen once the page has come to rest.
  await page.waitForTimeout(1500);
  await page.keyboard.press("Control+k");
  await expect
    .poll(() => lit.allTextContents())
    .toEqual([expect.stringMatching(/^Поиск по рабочему.*CtrlK$/)]);
  await page.waitForTimeout(500);
  await page.keyboard.press("Control+Comma");
  await expect.poll(() => lit.last().textContent()).toContain("Профиль и настройки");
  expect(pathOf(page)).toBe("/profile/hotkeys");
  expect(await findBarriers(page)).toEqual([]);
  await page.getByRole("button", { name: /^Внешний вид/ }).press("Enter");
  await expect.poll(() => marked(page).textContent()).toContain("Внешний вид");
  await page.keyboard.press("Control+Comma");
  await expect.poll(() => pathOf(page)).toBe("/profile");
});

test("what is read is marked in the navigation, and a section that is chosen comes to the top", async () => {
  const page = await world.open("/profile/appearance", {
    user: "owner",
    viewport: { width: 1440, height: 500 },
  });
  const heading = page.getByRole("heading", { name: "Внешний вид" });
  const isAtTop = async () => ((await heading.boundingBox())?.y ?? 999) < 120;
  await expect.poll(isAtTop).toBe(true);
  expect(await marked(page).textContent()).toContain("Внешний вид");
  await page.mouse.move(900, 300);
  await page.mouse.wheel(0, -2000);
  await expect.poll(() => marked(page).textContent()).toContain("Анна");
  await page.getByRole("button", { name: /^Внешний вид/ }).click();
  await expect.poll(isAtTop).toBe(true);
  expect(await marked(page).textContent()).toContain("Внешний вид");
});

test("on a phone each section is a page, and one leaves from the first of them", async () => {
  const page = await world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await page.getByRole("link", { name: "Настройки" }).tap();
  await page.getByRole("button", { name: /^Заблокированные/ }).tap();
  await page.getByRole("button", { name: "Разблокировать: Виталий" }).waitFor();
  expect(pathOf(page)).toBe("/profile/blocked");
  expect(await findBarriers(page)).toEqual([]);
  await page.getByRole("button", { name: "Назад" }).tap();
  await page.getByRole("button", { name: "Выйти из аккаунта" }).tap();
  await page.getByRole("button", { name: "Выйти", exact: true }).tap();
  await expect.poll(() => pathOf(page)).toBe("/login");
});
