import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

/** As others do it, in other clients. */
const inCall = (thread: string, deed: { do: string; user?: string; state?: string }) =>
  world.service.control("POST", `/calls/${thread}`, deed);

test("a call that others begin shows in every list, and goes when it ends", async () => {
  await inCall("kira-chat", { do: "start", user: "kira" });
  const [desk, phone] = await Promise.all([
    world.open(world.place("dev").path, { user: "owner", colorScheme: "dark" }),
    world.open("/", { user: "owner", viewport: PHONE, hasTouch: true, isMobile: true }),
  ]);
  const thread = (title: string) => desk.getByRole("row").filter({ hasText: title });
  const card = (title: string) => phone.getByTestId("stack-card-deck").filter({ hasText: title });
  const chats = (name: string) => [desk, phone].map((page: Page) => sidebarRow(page, name));
  const running = { name: "Идёт звонок" };
  const leadsThere = { name: "Открыть чат со звонком" };
  const badgeOf = (row: Locator) => row.getByRole("img", running).or(row.getByRole("button", leadsThere));

  for (const row of [...chats("Кира"), thread("Разбор корзины"), card("Разбор корзины")])
    await badgeOf(row).waitFor();
  const badge = sidebarRow(desk, "Кира").getByRole("img", running);
  const address = desk.url();
  const [callWindow] = await Promise.all([desk.waitForEvent("popup"), badge.click()]);
  expect(new URL(callWindow.url()).searchParams.get("thread")).toBe(world.place("kira-chat").id);
  expect(desk.url()).toBe(address);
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
});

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

/** What is heard of the others, over more than one beep of their made-up microphones. */
const loudness = (page: Page) =>
  page.evaluate(async () => {
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    for (const { srcObject } of document.querySelectorAll("audio")) {
      if (srcObject instanceof MediaStream) context.createMediaStreamSource(srcObject).connect(analyser);
    }
    const levels = new Float32Array(analyser.fftSize);
    let loudest = 0;
    for (const end = performance.now() + 1200; performance.now() < end; ) {
      analyser.getFloatTimeDomainData(levels);
      loudest = Math.max(loudest, ...levels);
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    await context.close();
    return loudest;
  });

/** How many pictures arrive within half a second. */
const frames = (page: Page, name: string) =>
  page.getByLabel(name, { exact: true }).evaluate(async (video: HTMLVideoElement) => {
    const before = video.getVideoPlaybackQuality().totalVideoFrames;
    await new Promise((resolve) => setTimeout(resolve, 500));
    return video.getVideoPlaybackQuality().totalVideoFrames - before;
  });

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

test("two people hear and see each other in call windows, through a reload and a cut line, until they are sent out or leave", async () => {
  const { id, path } = world.place("team");
  const app = await world.open(path, { user: "owner" });
  const opened = app.waitForEvent("popup");
  await press(app, "Начать звонок");
  const anna = await opened;
  // A link alone opens no microphone.
  const kira = await world.open(`/call.html?thread=${id}&kind=chat&join=1`, { user: "kira" });
  await kira.getByText("Идёт звонок: Анна").waitFor();
  await press(kira, "Присоединиться");
  for (const page of [kira, anna]) await press(page, "Включить камеру");
  await expect.poll(() => frames(anna, "Камера: Кира")).toBeGreaterThan(3);
  await expect.poll(() => frames(kira, "Камера: Анна")).toBeGreaterThan(3);
  expect(await loudness(anna)).toBeGreaterThan(0.01);

  await press(kira, "Показать экран");
  await expect.poll(() => frames(anna, "Экран: Кира")).toBeGreaterThan(0);
  await press(kira, "Выключить микрофон");
  await expect.poll(() => loudness(anna)).toBeLessThan(0.001);
  await press(kira, "Включить микрофон");

  await press(anna, "Выключить микрофон");
  await anna.reload();
  await expect.poll(() => frames(anna, "Экран: Кира")).toBeGreaterThan(0);
  await press(anna, "Включить микрофон");
  // Both pages share one made-up camera, which may stop for good when both open it anew at once.
  await press(anna, "Выключить камеру");
  await press(kira, "Остановить показ экрана");
  await world.service.control("POST", "/restart", { down_ms: 10_000 });
  await anna.getByText("Восстанавливаем связь…").waitFor();
  for (const page of [anna, kira])
    await page.getByText("Восстанавливаем связь…").waitFor({ state: "detached" });
  await expect.poll(() => frames(anna, "Камера: Кира")).toBeGreaterThan(3);
  await expect.poll(() => loudness(kira)).toBeGreaterThan(0.01);

  await anna.getByLabel("Камера: Кира").hover();
  await press(anna, "Действия с участником Кира");
  await anna.getByRole("menuitem", { name: "Выключить микрофон" }).click();
  await kira.getByText("Микрофон выключил(а) Анна").waitFor();
  await expect.poll(() => loudness(anna)).toBeLessThan(0.001);
  await press(anna, "Действия с участником Кира");
  await anna.getByRole("menuitem", { name: "Удалить из звонка" }).click();
  await kira.getByText("Вас удалили из звонка").waitFor();
  await anna.getByText("Ждём собеседника…").waitFor();
  await anna.evaluate(() => setTimeout(() => window.close()));
  await app.getByRole("button", { name: "Присоединиться к звонку" }).waitFor({ state: "detached" });
  const again = app.waitForEvent("popup");
  await press(app, "Начать звонок");
  const last = await again;
  await last.getByText("Ждём собеседника…").waitFor();
  const isClosed = last.waitForEvent("close");
  await app.keyboard.press("Control+Comma");
  await press(app, "Выйти из аккаунта");
  await press(app, "Выйти");
  await isClosed;
  await kira.goto(world.url + path);
  await kira.getByRole("button", { name: "Начать звонок" }).waitFor();
});
