import type { Page } from "playwright-core";
import { test } from "vitest";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
const offers = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).waitFor();

test("a second tab takes the running call over, as silent as it was, and a new hotkey ends the silence", async () => {
  const { path } = world.place("team");
  const app = await world.open(path, { user: "owner" });
  const [call] = await Promise.all([app.waitForEvent("popup"), press(app, "Начать звонок")]);
  const dock = app.getByTestId("rail-active-call-dock");
  await dock.getByRole("button", { name: "Выключить микрофон" }).click();
  await offers(call, "Включить микрофон");
  await dock.getByRole("button", { name: "Включить микрофон" }).waitFor();

  const tab = await app.context().newPage();
  await tab.goto(world.url);
  // Now it has heard of the call's window.
  await offers(tab, "Включить микрофон");
  await tab.getByRole("button", { name: /^Открыть звонок/ }).click();
  const [moved] = await Promise.all([
    tab.waitForEvent("popup"),
    call.waitForEvent("close"),
    press(tab, "Открыть здесь"),
  ]);
  await offers(moved, "Включить микрофон");

  await tab.getByRole("link", { name: "Профиль" }).click();
  await tab.getByRole("button", { name: /^Звонки/ }).click();
  await press(tab, "Изменить сочетание: Микрофон");
  await tab.keyboard.press("KeyB");
  await tab.getByText("Добавьте Ctrl, Alt или ⌘").waitFor();
  await tab.keyboard.press("Alt+KeyB");
  await tab.getByRole("button", { name: "Вернуть обычное сочетание: Микрофон" }).waitFor();
  await tab.getByRole("textbox", { name: "Поиск по настройкам" }).press("Alt+KeyB");
  await offers(moved, "Выключить микрофон");
  await moved.keyboard.press("Alt+KeyB");
  await offers(moved, "Включить микрофон");
});

test("a call that went on at a phone is still the user's at the computer, which can have it back", async () => {
  const { path } = world.place("kira-chat");
  const app = await world.open(path, { user: "owner" });
  const [call] = await Promise.all([app.waitForEvent("popup"), press(app, "Начать звонок")]);
  await offers(call, "Выключить микрофон");
  const touch = { viewport: PHONE, hasTouch: true, isMobile: true };
  const phone = await world.open(path, { user: "owner", ...touch });
  await phone.getByRole("button", { name: "Вернуться к звонку" }).first().click();
  await call.getByText("Вы подключились к звонку с другого устройства").waitFor();
  await call.close();
  const [back] = await Promise.all([
    app.waitForEvent("popup"),
    app.getByRole("button", { name: "Вернуться к звонку" }).first().click(),
  ]);
  await offers(back, "Выключить микрофон");
});

test("whoever is asked whether to leave a call for another goes on there when it ends", async () => {
  const app = await world.open(world.place("kira-chat").path, { user: "owner" });
  const [call] = await Promise.all([app.waitForEvent("popup"), press(app, "Начать звонок")]);
  await offers(call, "Выключить микрофон");
  await app.getByRole("navigation").getByText("Команда", { exact: true }).first().click();
  await press(app, "Начать звонок");
  await call.getByText("Вы выйдете из звонка «Кира».").waitFor();
  await world.service.control("POST", "/calls/kira-chat", { do: "end", user: "kira" });
  await call.getByText("Ждём собеседника…").waitFor();
  await call.getByText("Команда").first().waitFor();
});
