import { By } from "selenium-webdriver";
import { expect, test } from "vitest";
import { field } from "../chatPage.ts";
import { openJourneyWorld } from "../journeyWorld.ts";
import { FIELD, openWebKit } from "./openWebKit.ts";

const world = await openJourneyWorld();

test("the buttons of a row show while the mouse is on it", async () => {
  const { driver, see } = await openWebKit(world, "/", { user: "owner" });
  const button = By.css('[data-testid="stack-card-next"]');
  const row = By.xpath('//*[@data-testid="stack-card-next"]/ancestor::*[contains(@class, "group/row")][1]');
  await see(button);
  const isAt = (opacity: string) => async () =>
    (await driver.findElement(button).getCssValue("opacity")) === opacity;
  const pointAtIt = async () => {
    await driver.actions().move({ x: 700, y: 5 }).perform();
    await driver.wait(isAt("0"), 20_000);
    await driver
      .actions()
      .move({ origin: driver.findElement(row) })
      .perform();
    return driver.wait(isAt("1"), 1500).catch(() => false);
  };
  // Rows may still be on their way to their places.
  await expect.poll(pointAtIt).toBe(true);
  // Some changes of the page make up for a mouse that was missed, and some move the row away from it.
  let seen = 0;
  for (let time = 0; time < 5; time++) if (await pointAtIt()) seen++;
  expect(seen).toBeGreaterThan(2);
});

/** How long the quickest of many letters holds up the page, which tells least of what else the machine does. */
async function typeLetters(): Promise<number> {
  let quickest = Number.POSITIVE_INFINITY;
  for (let letter = 0; letter < 30; letter++) {
    const begun = performance.now();
    document.execCommand("insertText", false, "ы");
    document.body.getBoundingClientRect();
    quickest = Math.min(quickest, performance.now() - begun);
    await new Promise((done) => setTimeout(done, 20));
  }
  return quickest;
}

test("a letter in a long chat takes about as long as in Chromium", async () => {
  const place = [world.place("long").path, { user: "owner" }] as const;
  const chromium = await world.open(...place);
  await field(chromium).click();
  const usual = await chromium.evaluate(typeLetters);
  const { driver, click } = await openWebKit(world, ...place);
  await click(FIELD);
  await driver.sleep(1000);
  const time = await driver.executeScript<number>(typeLetters);
  // Rules that look at every row for each letter make it forty times.
  expect(time).toBeLessThan(16 * usual);
});
