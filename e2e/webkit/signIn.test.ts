import { Key } from "selenium-webdriver";
import { test } from "vitest";
import { openJourneyWorld } from "../journeyWorld.ts";
import { named, openWebKit, saying } from "./openWebKit.ts";

const world = await openJourneyWorld();

test("one signs in on an iPhone with a code, and stays so after a reload", async () => {
  const phone = await openWebKit(world, "/login", { isPhone: true });
  await phone.click(named("Веб, В браузере"));
  await phone.see(named("Номер телефона"));
  await phone.driver.switchTo().activeElement().sendKeys("9000000001", Key.ENTER);
  await phone.see(named("Код из SMS"));
  await phone.driver.switchTo().activeElement().sendKeys("123456");
  await phone.see(saying("Борис"));
  await phone.driver.navigate().refresh();
  await phone.see(saying("Борис"));
});
