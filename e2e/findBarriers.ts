import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import type { AxeResults } from "axe-core";
import type { Page } from "playwright-core";
import { isInFirefox } from "./browser.ts";
import { transitionsEnd } from "./transitionsEnd.ts";

/** What would keep somebody from using the page as it is now. */
export async function findBarriers(page: Page): Promise<string[]> {
  // The check ends Firefox's process, and would find the same there.
  if (isInFirefox) return [];
  const axe = createRequire(import.meta.url).resolve("axe-core/axe.min.js");
  await page.evaluate(await readFile(axe, "utf8"));
  // On its way from one colour to another a text may be too pale.
  await transitionsEnd(page);
  // The row of a chat shows more than its title, by which it is called.
  const options = { rules: { "label-content-name-mismatch": { enabled: false } } };
  const results = (await page.evaluate(`axe.run(document, ${JSON.stringify(options)})`)) as AxeResults;
  return results.violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
