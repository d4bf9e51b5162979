import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

/** As others do it, in other clients. */
const inCall = (thread: string, deed: { do: string; user?: string; state?: string }) =>
  world.service.control("POST", `/calls/${thread}`, deed);

test("a call that others begin shows in every list, from where one enters it unheard, and goes when it ends", async () => {
  await inCall("kira-chat", { do: "start", user: "kira" });
  const [desk, phone] = await Promise.all([
    world.open(world.place("dev").path, { user: "owner", colorScheme: "dark" }),
    world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true }),
  ]);
  const thread = (title: string) => desk.getByRole("row").filter({ hasText: title });
  const card = (title: string) => phone.getByTestId("stack-card-deck").filter({ hasText: title });
  const chats = (name: string) => [desk, phone].map((page: Page) => sidebarRow(page, name));
  const joins = { name: "Присоединиться к звонку" };
  const leadsThere = { name: "Открыть чат со звонком" };
  const badgeOf = (row: Locator) =>
    row.getByRole("img", { name: /звон/ }).or(row.getByRole("button", leadsThere));

  for (const row of [...chats("Кира"), thread("Разбор корзины"), card("Разбор корзины")])
    await badgeOf(row).waitFor();
  const badge = sidebarRow(desk, "Кира").getByRole("img", joins);
  const address = desk.url();
  const [callWindow] = await Promise.all([desk.waitForEvent("popup"), badge.click()]);
  await callWindow.waitForURL((url) => url.searchParams.get("thread") === world.place("kira-chat").id);
  expect(desk.url()).toBe(address);
  const isUnheard = (page: Page) => page.getByRole("button", { name: "Включить микрофон" }).waitFor();
  await isUnheard(callWindow);
  await callWindow.close();
  await inCall("team", { do: "start", user: "ilya" });
  await inCall("related", { do: "start", user: "timur" });
  const begun = [...chats("Команда"), thread("Новый принтер")];
  for (const row of begun) await badgeOf(row).waitFor();

  await inCall("team", { do: "leave", user: "ilya" });
  await inCall("related", { do: "end" });
  await inCall("calling", { do: "end" });
  for (const row of [...begun, thread("Разбор корзины"), card("Разбор корзины")]) {
    await badgeOf(row).waitFor({ state: "detached" });
  }
  await inCall("team", { do: "start", user: "ilya" });
  await sidebarRow(phone, "Команда").getByRole("img", joins).tap();
  await isUnheard(phone);
});

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

test("a phone's call goes on behind the app, survives a cut line and ends when it is left", async () => {
  const phone = await world.open(world.place("kira-chat").path, {
    user: "owner",
    viewport: PHONE,
    hasTouch: true,
    isMobile: true,
  });
  const { id } = world.place("kira-chat");
  const isFilmed = { is_call_video_recording: true };
  await world.service.control("PATCH", `/as/owner/client-api/chats/${id}`, isFilmed);
  await phone.getByRole("button", { name: "Начать звонок" }).click();
  const stage = phone.getByRole("dialog", { name: "Кира" });
  await inCall("kira-chat", { do: "join", user: "kira" });
  for (const name of ["Вы", "Кира"]) await stage.getByRole("listitem").filter({ hasText: name }).waitFor();
  await phone.getByText("Вы в звонке").waitFor();
  await stage.getByRole("button", { name: "Свернуть звонок" }).click();
  await stage.waitFor({ state: "detached" });

  const isLost = phone.getByText("Восстанавливаем связь…").waitFor();
  await world.service.control("POST", "/restart", { down_ms: 3000 });
  await isLost;
  await phone.getByText("Вы в звонке").waitFor();
  await phone.getByRole("button", { name: "Вернуться к звонку" }).first().click();

  await inCall("kira-chat", { do: "phone", state: "answered" });
  for (const deed of ["Остановить запись видео", "Начать запись видео"]) {
    await press(phone, "Ещё");
    await phone.getByRole("menuitem", { name: deed }).click();
  }
  await stage.getByText("Запись", { exact: true }).waitFor();
  await press(phone, "Ещё");
  await phone.getByRole("menuitem", { name: "Набрать цифры" }).click();
  await press(phone, "5");
  await phone.getByLabel("Отправленные цифры").getByText("5").waitFor();
  await phone.keyboard.press("Escape");
  await inCall("kira-chat", { do: "phone", state: "hangup" });
  await stage.getByRole("button", { name: "Выйти из звонка" }).click();
  await phone.getByText("Идёт звонок").waitFor();
  await inCall("kira-chat", { do: "leave", user: "kira" });
  await phone.getByRole("button", { name: "Начать звонок" }).click();
  await inCall("kira-chat", { do: "join", user: "kira" });
  await phone.getByText("Вы в звонке").waitFor();
  await inCall("kira-chat", { do: "end", user: "kira" });
  await phone.getByText("Звонок завершён для всех: Кира").waitFor();
  await phone.getByRole("button", { name: "Начать звонок" }).waitFor();
});

test("a phone asks before it leaves its call for another, and leads back to the one that went on at a computer", async () => {
  const touch = { viewport: PHONE, hasTouch: true, isMobile: true };
  const phone = await world.open(world.place("kira-chat").path, { user: "owner", ...touch });
  await press(phone, "Начать звонок");
  await phone.getByText("Вы в звонке").waitFor();
  await press(phone, "Свернуть звонок");
  await press(phone, "К списку чатов");
  await sidebarRow(phone, "Команда").tap();
  const bubble = phone.getByTestId("active-call-bubble");
  await press(phone, "Начать звонок");
  await phone.getByText("Вы выйдете из звонка «Кира».").waitFor();
  await press(phone, "Остаться");
  await bubble.waitFor();
  await press(phone, "Начать звонок");
  await press(phone, "Перейти");
  const stage = phone.getByRole("dialog", { name: "Команда" });
  await stage.getByText("Ждём собеседника…").waitFor();

  const { id } = world.place("team");
  const desk = await world.open(`/call.html?thread=${id}&kind=chat&join=1`, { user: "owner" });
  await press(desk, "Присоединиться");
  await stage.waitFor({ state: "detached" });
  await phone.getByText("Вы в звонке").waitFor();
  await phone.getByRole("button", { name: "Вернуться к звонку" }).first().click();
  await desk.getByText("Вы подключились к звонку с другого устройства").waitFor();
  await stage.getByText("Ждём собеседника…").waitFor();
});

test("who goes on at his phone, on a slow line, while he hangs up at his computer is in a call that he sees", async () => {
  const { path } = world.place("kira-chat");
  const desk = await world.open(path, { user: "owner" });
  const [call] = await Promise.all([desk.waitForEvent("popup"), press(desk, "Начать звонок")]);
  await call.getByText("Звоним…").waitFor();
  const phone = await world.open(path, { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true });
  const comeBack = phone.getByRole("button", { name: "Вернуться к звонку" }).first();
  await comeBack.waitFor();
  const sockets = (await world.service.control("GET", "/sockets")) as { device_id: string }[];
  await world.service.control("POST", "/sockets/stall", { ...sockets.at(-1), for_ms: 3000 });
  await comeBack.tap();
  await press(call, "Выйти из звонка");
  await phone.getByText("Вы в звонке").waitFor();
  await phone.getByRole("dialog", { name: "Кира" }).waitFor();
});

test("a phone goes on to the chosen call when the one before ends, and its bubble leaves the header free", async () => {
  const touch = { viewport: PHONE, hasTouch: true, isMobile: true };
  const phone = await world.open(world.place("kira-chat").path, { user: "owner", ...touch });
  await press(phone, "Начать звонок");
  await phone.getByText("Вы в звонке").waitFor();
  await press(phone, "Свернуть звонок");
  await press(phone, "К списку чатов");
  await inCall("team", { do: "start", user: "ilya" });
  await sidebarRow(phone, "Команда").tap();
  await phone.getByText("Идёт звонок").waitFor();
  await phone.getByTestId("active-call-bubble").waitFor();
  // By its place on the screen, as a finger does: the bubble would take the press.
  await phone.locator("header").getByRole("button", { name: "Присоединиться к звонку" }).tap();
  await phone.getByText("Вы выйдете из звонка «Кира».").waitFor();
  await inCall("kira-chat", { do: "end", user: "kira" });
  const stage = phone.getByRole("dialog", { name: "Команда" });
  for (const name of ["Вы", "Илья"]) await stage.getByRole("listitem").filter({ hasText: name }).waitFor();
  await stage.getByRole("button", { name: "Выключить микрофон" }).waitFor();
});
