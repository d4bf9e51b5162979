import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { startIsOver } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld({ apps: true });

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
const offers = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).waitFor();

const addressOfCall = () => `${world.url}/call.html?thread=${world.place("kira-chat").id}&kind=chat&join=1`;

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
  // The phone may have been muted.
  await offers(back, "Включить микрофон");
});

/** The sound of each of the others that arrives here, and whether it is played. */
const soundsOf = (page: Page) =>
  page
    .locator("audio")
    .evaluateAll((all: HTMLAudioElement[]) =>
      all.filter(({ srcObject }) => srcObject).map(({ muted }) => (muted ? "off" : "on")),
    );

test("whoever is muted in a call and hears nobody stays so after a reload, and at his phone nobody hears him", async () => {
  const { path } = world.place("kira-chat");
  const [kira, app] = await Promise.all([
    world.open(path, { user: "kira" }),
    world.open(path, { user: "owner" }),
  ]);
  const [kiras] = await Promise.all([kira.waitForEvent("popup"), press(kira, "Начать звонок")]);
  await offers(kiras, "Выключить микрофон");
  const ring = app.getByRole("dialog", { name: "Входящий звонок" });
  const answer = ring.getByRole("button", { name: "Ответить" }).click();
  const [call] = await Promise.all([app.waitForEvent("popup"), answer]);
  await offers(call, "Выключить микрофон");
  await expect.poll(() => soundsOf(kiras)).toEqual(["on"]);
  await expect.poll(() => soundsOf(call)).toEqual(["on"]);

  await press(call, "Выключить звук");
  await press(call, "Выключить микрофон");
  await offers(call, "Включить звук");
  await call.reload();
  await offers(call, "Включить микрофон");
  await offers(call, "Включить звук");
  await expect.poll(() => soundsOf(call)).toEqual(["off"]);
  await press(call, "Включить микрофон");
  await offers(call, "Выключить микрофон");
  expect(await soundsOf(call)).toEqual(["off"]);
  await press(call, "Выключить микрофон");
  await offers(call, "Включить микрофон");

  const phone = await world.open(path, { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  await phone.getByRole("button", { name: "Вернуться к звонку" }).first().click();
  await call.getByText("Вы подключились к звонку с другого устройства").waitFor();
  await offers(phone, "Включить микрофон");
  await offers(phone, "Выключить звук");
  expect([await soundsOf(kiras), await soundsOf(phone)]).toEqual([[], ["on"]]);
});

test("whoever closes the window of his call has hung up, and can call again at once, muted as he was", async () => {
  const app = await world.open(world.place("kira-chat").path, { user: "owner" });
  const begin = async () => {
    const [call] = await Promise.all([app.waitForEvent("popup"), press(app, "Начать звонок")]);
    return call;
  };
  const call = await begin();
  await press(call, "Выключить микрофон");
  await offers(app, "Включить микрофон");
  await Promise.all([call.waitForEvent("close"), call.close({ runBeforeUnload: true })]);
  expect(await world.service.control("GET", "/log?kind=push&event=call_join")).toHaveLength(1);
  await offers(await begin(), "Включить микрофон");
});

test("a call that was entered by a link is as silent when it is tried again from its chat", async () => {
  const app = await world.open(world.place("kira-chat").path, { user: "owner" });
  await startIsOver(app);
  const call = await app.context().newPage();
  let isDown = true;
  await call.routeWebSocket(/\/rtc/, (line) => void (isDown ? line.close() : line.connectToServer()));
  await call.goto(addressOfCall());
  await press(call, "Выключить микрофон");
  await press(call, "Присоединиться");
  await offers(call, "Повторить");
  isDown = false;
  await press(app, "Начать звонок");
  await offers(call, "Включить микрофон");
});

test("a call that was entered by a link, at the second try as silent, opens its chat in a new tab where there is no other", async () => {
  const call = await world.open("/", { user: "owner" });
  let isDown = true;
  await call.routeWebSocket(/\/rtc/, (line) => void (isDown ? line.close() : line.connectToServer()));
  await call.goto(addressOfCall());
  await press(call, "Выключить микрофон");
  await press(call, "Присоединиться");
  const tryAgain = call.getByRole("button", { name: "Повторить" });
  await tryAgain.waitFor();
  isDown = false;
  await tryAgain.click();
  await offers(call, "Включить микрофон");
  const [chat] = await Promise.all([call.context().waitForEvent("page"), press(call, "Открыть чат")]);
  await chat.locator("header").getByText("Кира").first().waitFor();
  expect(new URL(chat.url()).pathname).toBe(world.place("kira-chat").path);
});

test("whoever is asked whether to leave a call for another goes on there when it ends", async () => {
  const app = await world.open(world.place("kira-chat").path, { user: "owner" });
  const [call] = await Promise.all([app.waitForEvent("popup"), press(app, "Начать звонок")]);
  await call.getByText("Звоним…").waitFor();
  await app.getByRole("navigation").getByText("Команда", { exact: true }).first().click();
  await press(app, "Начать звонок");
  await call.getByText("Вы выйдете из звонка «Кира».").waitFor();
  await world.service.control("POST", "/calls/kira-chat", { do: "end", user: "kira" });
  await expect.poll(() => call.title()).toBe("Команда");
  await offers(call, "Выключить микрофон");
  expect(await call.getByText("Звоним…").count()).toBe(0);
});

test("an app whose server leads its frame to a call joins nothing", async () => {
  const { id } = world.place("running");
  const app = await world.service.control("GET", `/as/owner/client-api/apps/installed/${id}`);
  const { dns_name } = (app as { installation: { dns_name: string } }).installation;
  const page = await world.open("/", { user: "owner" });
  const headers = { location: addressOfCall() };
  await page.route(`http://${dns_name}/**`, (route) => route.fulfill({ status: 302, headers }));
  await page.goto(`${world.url}/installed-apps/${id}`);
  const frame = page.frameLocator("iframe");
  await frame.getByText("Клиент Quillo нельзя открыть внутри другого приложения.").waitFor();
});

test("a strange page that has gone to the client joins no call in the window it opened before", async () => {
  const page = await world.open("/", { user: "owner" });
  const contentType = "text/html; charset=utf-8";
  const body = "<button onclick='window.open(location.href)'>Приз</button>";
  await page.context().route("https://strange.example/", (route) => route.fulfill({ contentType, body }));
  await page.goto("https://strange.example/");
  const [second] = await Promise.all([page.waitForEvent("popup"), press(page, "Приз")]);
  await page.goto(world.url);
  await second.evaluate((address) => location.assign(address), addressOfCall());
  await second.getByText("Присоединиться к звонку?").waitFor();
});
