import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import type { Page } from "playwright-core";
import { build, type InlineConfig, type PreviewServer, preview } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type JourneyBrowser, launchWindowless } from "./browser.ts";

let outDir: string;
let site: PreviewServer;
let browser: JourneyBrowser;

// The page that also measures the list: real rows of mixed heights, and nothing else.
beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), "virtual-list-"));
  const config: InlineConfig = {
    configFile: false,
    root: fileURLToPath(new URL("../bench/virtual-list", import.meta.url)),
    plugins: [react()],
    resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
    build: { outDir, emptyOutDir: true },
    preview: { port: 0 },
    logLevel: "error",
  };
  await build(config);
  site = await preview(config);
  browser = await launchWindowless();
});

afterAll(async () => {
  await browser?.close();
  await site?.close();
  await rm(outDir, { recursive: true, force: true });
});

async function openList(options: Parameters<JourneyBrowser["newPage"]>[0] = {}) {
  const page = await browser.newPage({ viewport: { width: 800, height: 720 }, ...options });
  await page.goto(site.resolvedUrls?.local[0] ?? "");
  await page.evaluate(() => {
    window.bench.makeRows(3000);
    return window.bench.open("own");
  });
  return page;
}

const topOf = (page: Page, row: string) =>
  page.locator(`[data-row=${row}]`).evaluate((element) => element.getBoundingClientRect().top);

test("reading up through history, no frame shows a row out of place", async () => {
  const page = await openList();
  expect(await page.locator("[data-row=row2999]").isVisible()).toBe(true);
  for (const step of [30, 350]) {
    const { jumps } = await page.evaluate((px) => window.bench.scroll(60, px), step);
    expect(Math.max(...jumps)).toBe(0);
  }
  expect(await page.evaluate(() => window.bench.prepend(50))).toBe(0);
  expect(await page.evaluate(() => window.bench.jump(700))).toMatchObject({ miss: 0 });
  await page.close();
});

test("a row that is unfolded right after a quick scroll grows downwards", async () => {
  const page = await openList();
  const moved = await page.getByRole("log").evaluate(async (list) => {
    const passFrames = async () => {
      for (let frames = 0; frames < 5; frames++) await new Promise(requestAnimationFrame);
    };
    // Some of the rows in view were there before, and the upper ones are new.
    list.scrollTop -= 1500;
    await passFrames();
    const edge = list.getBoundingClientRect().top;
    const rows = [...list.querySelectorAll<HTMLElement>("[data-row]")];
    const row = rows.find((row) => row.getBoundingClientRect().top > edge);
    const readTop = () => row?.getBoundingClientRect().top ?? Number.NaN;
    const before = readTop();
    row?.click();
    row?.style.setProperty("padding-bottom", "300px");
    await passFrames();
    return readTop() - before;
  });
  expect(moved).toBe(0);
  await page.close();
});

async function openTouchedList() {
  const page = await openList({ hasTouch: true, isMobile: true });
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", y?: number) =>
    devtools.send("Input.dispatchTouchEvent", { type, touchPoints: y === undefined ? [] : [{ x: 300, y }] });
  return { page, touch };
}

test("older rows that arrive under a moving finger don't carry the text away", async () => {
  const { page, touch } = await openTouchedList();
  await touch("touchStart", 100);
  for (let y = 120; y <= 600; y += 20) await touch("touchMove", y);
  await page.waitForTimeout(300);
  expect(await page.evaluate(() => window.bench.prepend(50))).toBe(0);

  const row = await page.evaluate(() =>
    document.elementFromPoint(300, 300)?.closest("[data-row]")?.getAttribute("data-row"),
  );
  const held = await topOf(page, row ?? "");
  await touch("touchMove", 620);
  await expect.poll(() => topOf(page, row ?? "")).toBe(held + 20);
  await touch("touchEnd");
  await page.waitForTimeout(300);
  expect(await topOf(page, row ?? "")).toBe(held + 20);
  await page.close();
});

test("who swipes on and on at the upper edge reads on as soon as there are older rows", async () => {
  const { page, touch } = await openTouchedList();
  const scrollTo = (top?: number) =>
    page.getByRole("log").evaluate((list, top) => {
      list.scrollTop = top ?? list.scrollTop;
      return list.scrollTop;
    }, top);
  expect(await scrollTo(0)).toBe(0);
  await touch("touchStart", 100);
  for (let y = 120; y <= 400; y += 20) await touch("touchMove", y);
  await page.evaluate(() => window.bench.prepend(50));
  expect(await scrollTo()).toBe(0);
  // The next finger is there at once.
  await touch("touchEnd");
  await touch("touchStart", 100);
  expect(await scrollTo()).toBeGreaterThan(0);
  await touch("touchEnd");
  await page.close();
});

test("a row that holds the focus keeps it when it is scrolled far away", async () => {
  const page = await openList();
  await page.locator("[data-row=row2998]").evaluate((row) => {
    row.tabIndex = 0;
    row.focus();
  });
  await page.evaluate(() => window.bench.scroll(20, 600));
  expect(await page.evaluate(() => document.activeElement?.getAttribute("data-row"))).toBe("row2998");
  expect(await page.locator("[data-row=row2990]").count()).toBe(0);
  await page.close();
});
