import { By } from "selenium-webdriver";
import { expect, test } from "vitest";
import { field } from "../chatPage.ts";
import { openJourneyWorld } from "../journeyWorld.ts";
import { FIELD, openWebKit } from "./openWebKit.ts";

const world = await openJourneyWorld();

test("the buttons of a row show while the mouse is on it", async () => {
  const { driver, see } = await openWebKit(world, "/", { user: "owner" });
  const button = By.css('[data-testid="stack-card-next"]');
  await see(button);
  const opacityAt = async (place: object) => {
    await driver.actions().move(place).perform();
    return driver.findElement(button).getCssValue("opacity");
  };
  await expect.poll(() => opacityAt({ x: 1, y: 1 })).toBe("0");
  // Rows may still be on their way to their places.
  await expect.poll(() => opacityAt({ origin: driver.findElement(button) })).toBe("1");
  await expect.poll(() => opacityAt({ x: 1, y: 1 })).toBe("0");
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
