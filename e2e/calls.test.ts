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
