import type { Page } from "playwright-core";
import { test } from "vitest";
import { sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

/** As others do it, in other clients. */
const inCall = (thread: string, deed: { do: string; user?: string }) =>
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

  for (const row of [...chats("Кира"), thread("Разбор корзины"), card("Разбор корзины")])
    await row.getByRole("img", running).waitFor();
  await inCall("team", { do: "start", user: "ilya" });
  await inCall("related", { do: "start", user: "timur" });
  const begun = [...chats("Команда"), thread("Новый принтер")];
  for (const row of begun) await row.getByRole("img", running).waitFor();

  await inCall("team", { do: "leave", user: "ilya" });
  await inCall("related", { do: "end" });
  await inCall("calling", { do: "end" });
  for (const row of [...begun, thread("Разбор корзины"), card("Разбор корзины")]) {
    await row.getByRole("img", running).waitFor({ state: "detached" });
  }
});

test("a phone's call goes on behind the app, survives a cut line and ends when it is left", async () => {
  const phone = await world.open(world.place("kira-chat").path, {
    ...{ user: "owner", viewport: PHONE, hasTouch: true, isMobile: true },
  });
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
  await stage.getByRole("button", { name: "Выйти из звонка" }).click();
  await phone.getByText("Идёт звонок").waitFor();
  await inCall("kira-chat", { do: "leave", user: "kira" });
  await phone.getByRole("button", { name: "Начать звонок" }).waitFor();
});
