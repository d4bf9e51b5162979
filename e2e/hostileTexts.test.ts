import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { build, type PreviewServer, preview } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findChromium } from "../scripts/chromium.ts";
import { PHONE, WIDE } from "./world.ts";

/** All texts together take about 2 s; one that the parser chokes on takes minutes. */
const LONGEST_PAUSE_MS = 15_000;
const GAP = 24;

let outDir: string;
let site: PreviewServer;
let browser: Browser;

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), "hostile-texts-"));
  await build({ build: { outDir, rolldownOptions: { input: "kit.html" } }, logLevel: "error" });
  site = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: "error" });
  browser = await chromium.launch({ executablePath: findChromium() });
});

afterAll(async () => {
  await browser?.close();
  await site?.close();
  await rm(outDir, { recursive: true, force: true });
});

test.each([
  ["MessageTexts", WIDE],
  ["MessageTexts", PHONE],
  ["Messages", WIDE],
  ["Messages", PHONE],
])("texts of strangers stay texts: %s, %o", async (section, viewport) => {
  const page = await browser.newPage({ viewport });
  const home = site.resolvedUrls?.local[0] ?? "";
  const called: string[] = [];
  page.on("request", (request) => called.push(request.url()));
  page.on("popup", (popup) => called.push(popup.url()));
  await page.goto(`${home}kit.html#${section}`);
  const show = page.getByRole("button", { name: "Показать опасные" });
  await show.waitFor();

  // What draws formatted texts is loaded with the first of them.
  await page.locator(".message-text strong").first().waitFor();

  const begun = Date.now();
  await show.click();
  await page.evaluate(() => new Promise(requestAnimationFrame));
  expect(Date.now() - begun).toBeLessThan(LONGEST_PAUSE_MS);

  const rows = page.locator("[data-hostile]");
  expect(await rows.count()).toBeGreaterThan(30);
  expect(await page.evaluate(findDangers)).toEqual([]);
  expect(await findOverflows(page)).toEqual([]);
  expect(
    called.filter((url) => !url.startsWith(`${home}kit.html`) && !url.startsWith(`${home}assets/`)),
  ).toEqual([]);
  await page.close();
});

/** Runs in the page. */
function findDangers(): string[] {
  const found = "hostileTextRan" in window ? ["a text ran"] : [];
  for (const element of document.querySelectorAll("[data-hostile] *")) {
    const name = element.localName;
    if (/^(?:script|style|link|meta|base|iframe|object|embed|form|video|audio)$/.test(name)) found.push(name);
    for (const { name: attribute, value } of element.attributes) {
      const isAddress = /^(?:href|src|srcset|action|formaction|xlink:href)$/.test(attribute);
      const isSafe = !isAddress || /^(?:https?:|mailto:|[/#?])/.test(value);
      if (attribute.startsWith("on") || !isSafe) found.push(`${name} ${attribute}=${value}`);
    }
  }
  return found;
}

/** The strips between the rows must all look the same: empty. */
async function findOverflows(page: Page): Promise<string[]> {
  const width = await page.evaluate(() => document.documentElement.scrollWidth);
  const found = width > (page.viewportSize()?.width ?? 0) ? [`the page is ${width} px wide`] : [];
  let emptyStrip: Buffer | undefined;
  for (const row of await page.locator("[data-hostile]").all()) {
    const strip = await row.evaluate((element, gap) => {
      element.scrollIntoView({ block: "end" });
      scrollBy(0, 2 * gap);
      const { left, bottom, width } = element.getBoundingClientRect();
      return { x: left, y: Math.round(bottom) + gap / 4, width, height: gap };
    }, GAP);
    const picture = await page.screenshot({ clip: strip });
    emptyStrip ??= picture;
    if (!picture.equals(emptyStrip)) found.push((await row.getAttribute("data-hostile")) ?? "");
  }
  return found;
}
