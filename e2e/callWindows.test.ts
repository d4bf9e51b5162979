import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openJourneyWorld } from "./journeyWorld.ts";

const world = await openJourneyWorld();

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
const offers = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).waitFor();

test("a second tab takes the running call over, as silent as it was", async () => {
  const { path } = world.place("team");
  const app = await world.open(path, { user: "owner" });
  const opened = app.waitForEvent("popup");
  await press(app, "Начать звонок");
  const call = await opened;
  const dock = app.getByTestId("rail-active-call-dock");
  await dock.getByRole("button", { name: "Выключить микрофон" }).click();
  await offers(call, "Включить микрофон");
  await dock.getByRole("button", { name: "Включить микрофон" }).waitFor();

  const tab = await app.context().newPage();
  await tab.goto(world.url);
  await tab.getByRole("button", { name: /^Открыть звонок/ }).click();
  const isClosed = call.waitForEvent("close");
  const movedTo = tab.waitForEvent("popup");
  await press(tab, "Открыть здесь");
  const moved = await movedTo;
  await isClosed;
  await offers(moved, "Включить микрофон");
  expect(await moved.getByRole("button", { name: "Выйти из звонка" }).isVisible()).toBe(true);
});
