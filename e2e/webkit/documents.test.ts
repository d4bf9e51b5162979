import { expect, test } from "vitest";
import { openJourneyWorld } from "../journeyWorld.ts";
import { named, offered, openWebKit } from "./openWebKit.ts";

const world = await openJourneyWorld();

test("the title of a document is seen whole, whatever its length and that of the lines", async () => {
  const { driver, click, see, type } = await openWebKit(world, world.place("gallery").path, {
    user: "owner",
    isPhone: true,
  });
  await click(named("Прикрепить"));
  await click(offered("Документ"));
  await see(named("Название документа"));
  await click(named("Название документа"));
  await type("Что взять с собой на дачу, если там никого не было с прошлой осени");
  const field = () => driver.findElement(named("Название документа"));
  const readHeight = async () => Number(await field().getProperty("clientHeight"));
  const readText = async () => Number(await field().getProperty("scrollHeight"));
  const height = await readHeight();
  expect(await readText()).toBe(height);
  await driver.manage().window().setRect({ width: 740, height: 800 });
  await expect.poll(readHeight).toBeLessThan(height);
  expect(await readText()).toBe(await readHeight());
});
