import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type KitSite, openKitSite } from "./kitSite.ts";
import { PHONE, WIDE } from "./world.ts";

/** All texts together take about 2 s; one that the parser chokes on takes minutes. */
const LONGEST_PAUSE_MS = 30_000;
const GAP = 24;

let kit: KitSite;

beforeAll(async () => {
  kit = await openKitSite();
});
afterAll(() => kit?.stop());

test.each([
  ["MessageTexts", WIDE],
  ["MessageTexts", PHONE],
  ["Messages", WIDE],
  ["Messages", PHONE],
])("texts of strangers stay texts: %s, %o", async (section, viewport) => {
  const page = await kit.browser.newPage({ viewport });
  const called: string[] = [];
  page.on("request", (request) => called.push(request.url()));
  page.on("popup", (popup) => called.push(popup.url()));
  await page.goto(`${kit.url}#${section}`);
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
    called.filter((url) => !url.startsWith(kit.url) && !url.startsWith(new URL("assets/", kit.url).href)),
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
