import { expect, test } from "vitest";
import { message, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { withTimeToUndo } from "./withTimeToUndo.ts";

const world = await openJourneyWorld();

const asOwner = (path: string) => world.service.control("GET", `/as/owner/client-api${path}`);

/** The last three messages that the service has there. */
async function lastTextsIn(path: string): Promise<(string | null)[]> {
  const { messages } = (await asOwner(`${path}/messages`)) as {
    messages: { text: string | null; sequence: number }[];
  };
  const inOrder = messages.sort((a, b) => a.sequence - b.sequence);
  return inOrder.slice(-3).map(({ text }) => text);
}

async function openChat() {
  const page = await world.open(world.place("boris-chat").path, {
    user: "owner",
    permissions: ["clipboard-read", "clipboard-write"],
  });
  for (const text of ["Раз", "Два", "Три"]) {
    await write(page, text);
    await message(page, text).getByRole("img", { name: "Отправлено" }).waitFor();
  }
  const bar = page.getByRole("region", { name: "Режим выделения сообщений" });
  const selectAll = async () => {
    await message(page, "Раз").click({ button: "right" });
    await page.getByRole("menuitem", { name: "Выделить", exact: true }).click();
    await bar.getByText("Выбрано 1").waitFor();
    await message(page, "Три").click({ modifiers: ["Shift"] });
    await bar.getByText("Выбрано 3").waitFor();
  };
  return { page, bar, selectAll };
}

test("three messages with a comment reach two chats and a stream's chat once each, though the line is cut", async () => {
  const { page, bar, selectAll } = await openChat();
  await selectAll();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await bar.getByRole("button", { name: "Переслать" }).click();

  const dialog = page.getByRole("dialog", { name: "Переслать 3 сообщения" });
  for (const name of ["Команда", "Обеды"]) await dialog.getByRole("option", { name }).click();
  // The last of 301 chats, which only the service finds.
  const oldest = "/threads?sort_field=last_message_date&sort_type=ASC&limit=1";
  const { threads } = (await asOwner(`${world.place("support").path}${oldest}`)) as {
    threads: { id: string; title: string }[];
  };
  const { id = "", title = "" } = threads[0] ?? {};
  await dialog.getByRole("option", { name: "Поддержка" }).click();
  await dialog.getByRole("searchbox", { name: "Поиск чатов" }).fill(title);
  await dialog.getByRole("option", { name: title }).click();
  await dialog.getByText("Выбрано 3 из 5").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  const comment = dialog.getByRole("textbox", { name: "Комментарий" });
  await comment.pressSequentially("Смотри, @бор");
  await comment.press("Enter");

  await page.context().setOffline(true);
  await dialog.getByRole("button", { name: "Переслать" }).click();
  await expect.poll(() => page.getByText("В очереди").count()).toBe(3);
  const lost = { method: "POST", path: "/client-api/**/messages", lose: true, times: 2 };
  await world.service.control("POST", "/rules", lost);
  await page.context().setOffline(false);
  await page.getByText("Отправлено в 3 из 3").waitFor();

  for (const path of [
    world.place("team").path,
    world.place("plain").path,
    `${world.place("support").path}/threads/${id}`,
  ]) {
    const withComment = expect.stringMatching(/^Смотри, @\[user:.+\]\n\nТри$/);
    expect(await lastTextsIn(path)).toEqual(["Раз", "Два", withComment]);
  }
});

test("a range that is chosen with Shift is copied, deleted, and back again", async () => {
  const { page, bar, selectAll } = await openChat();
  await selectAll();
  await bar.getByRole("button", { name: "Копировать" }).click();
  await bar.waitFor({ state: "detached" });
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  expect(copied.replaceAll("\r", "")).toMatch(/^Анна.*:\nРаз\n\nДва\n\nТри$/);

  await selectAll();
  await withTimeToUndo(page, async () => {
    await bar.getByRole("button", { name: "Удалить" }).click();
    await page.getByRole("alertdialog").getByRole("button", { name: "Удалить" }).click();
    for (const text of ["Раз", "Два", "Три"]) await message(page, text).waitFor({ state: "detached" });
    await page.getByRole("button", { name: "Отменить" }).click();
  });
  for (const text of ["Раз", "Два", "Три"]) await message(page, text).waitFor();

  await selectAll();
  await page.keyboard.press("Escape");
  await bar.waitFor({ state: "detached" });
  expect(await message(page, "Три").isVisible()).toBe(true);
});
