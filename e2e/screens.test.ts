import { expect, test } from "vitest";
import { streamCard } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { openScreen } from "./screens.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();

// The other screens are looked at where somebody works with them.
test.each([
  ["sign-in-name", "light", PHONE],
  ["chat-menu", "dark", WIDE],
  ["chat-menu", "light", PHONE],
  ["chat-failed", "dark", PHONE],
  ["chat-pictures", "light", WIDE],
  ["chat-files", "dark", PHONE],
  ["chat-cards", "light", PHONE],
  ["chat-events", "dark", WIDE],
  ["chat-notices", "light", PHONE],
] as const)("everybody can use the screen %s: %s, %o", async (name, colorScheme, viewport) => {
  const isPhone = viewport === PHONE;
  const look = { colorScheme, viewport, isMobile: isPhone, hasTouch: isPhone };
  const page = await openScreen(world, name, look);
  await expect.poll(() => findBarriers(page)).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(viewport.width);
});

test("with large text in the browser's settings a stream's table has fewer columns, and cuts off nothing", async () => {
  const page = await openScreen(world, "stream", {});
  const settings = await page.context().newCDPSession(page);
  const row = page.getByRole("row").filter({ hasText: "Тёмная тема кабинета" });
  const heads = page.getByRole("columnheader");
  for (const [size, columns] of [
    [16, ["Название", "Ответственный", "Участники", "Статус", "Дедлайн"]],
    [24, ["Название", "Статус", "Дедлайн"]],
  ] as const) {
    await settings.send("Page.setFontSizes", { fontSizes: { standard: size } });
    await expect.poll(() => heads.filter({ visible: true }).allTextContents()).toEqual(columns);
    const title = row.getByRole("button", { name: "Тёмная тема кабинета" });
    expect(await title.evaluate(({ clientWidth, scrollWidth }) => scrollWidth - clientWidth)).toBe(0);
    const placeOfRow = (element: Element) => {
      const { bottom, height } = element.getBoundingClientRect();
      return { height, gap: (element.nextElementSibling?.getBoundingClientRect().top ?? 0) - bottom };
    };
    await expect.poll(() => row.evaluate(placeOfRow)).toEqual({ height: (60 * size) / 16, gap: 0 });
    const face = streamCard(page, "Разработка");
    await expect
      .poll(() => face.evaluate(({ clientHeight, scrollHeight }) => scrollHeight - clientHeight))
      .toBe(0);
  }
  // As wide as a phone, for such letters.
  await settings.send("Page.setFontSizes", { fontSizes: { standard: 32 } });
  // Else the browser tells the page only with its next picture, for which this one sees no need.
  await page.reload();
  await page.getByRole("button", { name: "Назад" }).waitFor();
});
