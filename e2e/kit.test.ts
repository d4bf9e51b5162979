import { afterAll, beforeAll, expect, test } from "vitest";
import { findBarriers } from "./findBarriers.ts";
import { type KitSite, openKitSite } from "./kitSite.ts";
import { PHONE, WIDE } from "./world.ts";

let kit: KitSite;

beforeAll(async () => {
  kit = await openKitSite();
});
afterAll(() => kit?.stop());

test.each([
  ["light", WIDE],
  ["dark", WIDE],
  ["light", PHONE],
  ["dark", PHONE],
] as const)("everybody can use every control: %s, %o", async (colorScheme, viewport) => {
  const page = await kit.open("", { colorScheme, viewport });
  expect(await findBarriers(page)).toEqual([]);
  const tooWide = () => document.documentElement.scrollWidth - document.documentElement.clientWidth;
  expect(await page.evaluate(tooWide)).toBe(0);
  await page.close();
});

test("the line under the tabs follows the chosen label", async () => {
  const page = await kit.open("Surfaces");
  const list = page.getByRole("tablist", { name: "line" });
  const line = list.locator("+ span");

  for (const name of ["Участники", "Права"]) {
    await list.getByRole("tab", { name }).click();
    const label = await list.getByText(name).boundingBox();
    const place = { x: expect.closeTo(label?.x ?? 0, 0), width: expect.closeTo(label?.width ?? 0, 0) };
    await expect.poll(() => line.boundingBox()).toMatchObject(place);
  }
  await page.close();
});

test("menus and dialogs work with the keyboard alone", async () => {
  const page = await kit.open("Layers");
  await page.getByRole("button", { name: "Прикрепить" }).focus();
  await page.keyboard.press("Enter");
  await page.getByRole("menuitem", { name: "Фото или видео" }).and(page.locator(":focus")).waitFor();
  for (const key of ["End", "ArrowUp"]) await page.keyboard.press(key);
  // A busy page draws nothing between quick keys.
  await page.evaluate(() => {
    window.requestAnimationFrame = (draw) => window.setTimeout(() => draw(performance.now()), 200);
  });
  for (const key of ["ArrowRight", "ArrowDown", "Enter"]) await page.keyboard.press(key);
  await page.getByRole("menuitemradio", { name: "По дате", checked: true }).waitFor();
  for (const open of [1, 0]) {
    await page.keyboard.press("Escape");
    await expect.poll(() => page.getByRole("menu").count()).toBe(open);
  }

  await page.getByRole("button", { name: "Пригласить" }).press("Enter");
  await page.getByRole("dialog", { name: "Пригласить в чат" }).waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("Пригласить");
  await page.close();
});

test("people are picked with the keyboard alone", async () => {
  const page = await kit.open("Pickers");
  await page.getByPlaceholder("Поиск...").focus();
  for (const key of ["Enter", "ArrowDown", "ArrowDown", "Enter"]) await page.keyboard.press(key);
  await page.getByRole("button", { name: "Добавить 2" }).press("Enter");
  await page.getByText("Добавлены: Анна Лебедева, Мария Кузнецова").waitFor();
  await page.close();
});

test("everybody can use what opens above the page", async () => {
  const page = await kit.open("Layers", { reducedMotion: "reduce" });
  const layers = [
    ["Layers", "button", "Прикрепить", "menu"],
    ["Fields", "combobox", "Команда", "listbox"],
    ["Pickers", "button", "Участники: ", "dialog"],
    ["Pickers", "button", "Дедлайн", "dialog"],
    ["Pickers", "button", "Новый чат", "dialog"],
    ["Dialogs", "button", "Подтверждение", "alertdialog"],
    ["Dialogs", "button", "Удаление", "dialog"],
  ] as const;
  for (const [section, role, name, layer] of layers) {
    await page.goto(`${kit.url}#${section}`);
    await page.getByRole(role, { name }).press("Enter");
    await expect
      .poll(() => page.getByRole(layer).evaluate((open) => getComputedStyle(open).opacity))
      .toBe("1");
    expect(await findBarriers(page), name).toEqual([]);
    await page.keyboard.press("Escape");
    await page.getByRole(layer).waitFor({ state: "hidden" });
  }
  await page.close();
});

test.each([
  ["highlighted", "Layers", "menuitem", "Фото или видео", "hover"],
  ["chosen", "Surfaces", "tab", "Права", "click"],
] as const)("in the system's own colours one sees what is %s", async (_, section, role, name, act) => {
  const page = await kit.open(section, { forcedColors: "active", reducedMotion: "reduce" });
  if (role === "menuitem") await page.getByRole("button", { name: "Прикрепить" }).click();
  const control = page.getByRole(role, { name }).first();
  const before = await control.screenshot();
  await control[act]();
  await expect.poll(async () => before.equals(await control.screenshot())).toBe(false);
  await page.close();
});
