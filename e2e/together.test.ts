import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, message, messages, sidebarRow, write } from "./chatPage.ts";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

const LIGHT_PHONE = { viewport: PHONE, hasTouch: true, isMobile: true, colorScheme: "light" } as const;
const open = (user: string, place: string, look = {}) =>
  world.open(place.startsWith("/") ? place : world.place(place).path, { user, ...look });

test("two people who write at once read the same talk, and neither loses a letter", async () => {
  const [anna, boris] = await Promise.all([
    open("owner", "boris-chat"),
    open("admin", "boris-chat", LIGHT_PHONE),
  ]);
  const talk = async (page: Page, name: string) => {
    for (const word of ["раз", "два", "три", "четыре"]) await write(page, `${name}: ${word}`);
    await field(page).pressSequentially(`${name} ещё пишет`);
  };
  await Promise.all([talk(anna, "Анна"), talk(boris, "Борис")]);

  const seen = (page: Page) => messages(page).locator(".message-text").allTextContents();
  const path = `/as/owner/client-api/chats/${world.place("boris-chat").id}/messages`;
  const readTexts = async () => {
    const { messages } = (await world.service.control("GET", path)) as { messages: { text: string }[] };
    return messages.map(({ text }) => text).toReversed();
  };
  const isOfTalk = (text: string) => /^(Анна|Борис): /.test(text);
  await expect.poll(async () => (await readTexts()).filter(isOfTalk)).toHaveLength(8);
  const texts = await readTexts();
  await expect.poll(() => seen(anna)).toEqual(texts);
  await expect.poll(() => seen(boris)).toEqual(texts);
  expect(await field(anna).inputValue()).toBe("Анна ещё пишет");
  expect(await field(boris).inputValue()).toBe("Борис ещё пишет");
  // The sign goes when Boris pauses, so he goes on until Anna has seen it.
  const isSeenTyping = () => anna.getByText("Борис печатает").first().isVisible();
  await expect.poll(() => field(boris).press("!").then(isSeenTyping), { interval: 300 }).toBe(true);
});

test("who has a group open sees its people come and go", async () => {
  const setKiraOnline = (is_online: boolean) =>
    world.service.control("PUT", "/as/kira/presence", { is_online });
  await setKiraOnline(false);
  const anna = await open("owner", "team");
  const online = sidebarRow(anna, "Кира").getByRole("img", { name: "онлайн" });
  await messages(anna).first().waitFor();
  expect(await online.count()).toBe(0);
  await setKiraOnline(true);
  await online.waitFor();
  await setKiraOnline(false);
  await online.waitFor({ state: "detached" });
});

test("what is read in one window is read in the other too, and its writer sees so", async () => {
  const [anna, desk, phone] = await Promise.all([
    open("owner", "boris-chat"),
    open("admin", "/", { colorScheme: "dark" }),
    open("admin", "/", LIGHT_PHONE),
  ]);
  for (const text of ["Раз", "Два"]) await write(anna, text);
  for (const window of [desk, phone]) {
    await sidebarRow(window, "Анна").getByText("2 непрочитанных сообщения").waitFor();
  }
  expect(await message(anna, "Два").getByRole("img", { name: "Прочитано" }).count()).toBe(0);
  await sidebarRow(phone, "Анна").tap();
  await message(anna, "Два").getByRole("img", { name: "Прочитано" }).waitFor();
  await sidebarRow(desk, "Анна").getByText("непрочитан").waitFor({ state: "detached" });
  // Back in the list she is told of the next one, and only of that.
  await phone.getByRole("button", { name: "К списку чатов" }).tap();
  await write(anna, "Три");
  for (const window of [desk, phone]) {
    await sidebarRow(window, "Анна").getByText("1 непрочитанное сообщение").waitFor();
  }
});

test("a pasted picture and a dropped file go out as one message", async () => {
  const [anna, boris] = await Promise.all([
    open("owner", "boris-chat", {
      colorScheme: "dark",
      permissions: ["clipboard-read", "clipboard-write"],
    }),
    open("admin", "boris-chat"),
  ]);
  await field(anna).focus();
  await anna.evaluate(async () => {
    const canvas = new OffscreenCanvas(200, 100);
    canvas.getContext("2d")?.fillRect(0, 0, 100, 100);
    const picture = await canvas.convertToBlob({ type: "image/png" });
    await navigator.clipboard.write([new ClipboardItem({ "image/png": picture })]);
  });
  await anna.keyboard.press("Control+V");
  await anna.getByRole("button", { name: "Удалить вложение" }).waitFor();

  const files = await anna.evaluateHandle(() => {
    const data = new DataTransfer();
    data.items.add(new File(["план"], "план.txt", { type: "text/plain" }));
    return data;
  });
  await message(anna, "Тогда предупрежу").dispatchEvent("dragenter", { dataTransfer: files });
  const target = anna.getByText("Бросьте файлы сюда");
  await target.waitFor();
  await target.dispatchEvent("drop", { dataTransfer: files });
  await write(anna, "Вот макет и план");

  const received = message(boris, "Вот макет и план");
  await received.getByRole("button", { name: "план.txt" }).waitFor();
  await expect
    .poll(() =>
      received
        .getByRole("img")
        .first()
        .evaluate((image: HTMLImageElement) => image.naturalWidth),
    )
    .toBe(200);
});

/** The first unread message, at the top of what is shown. */
const readFirstUnread = (page: Page) =>
  page.getByRole("log", { name: "Сообщения" }).evaluate((list) => {
    const { top } = list.getBoundingClientRect();
    const divider = [...list.querySelectorAll("[data-key]")].findIndex(
      (row) => row.textContent === "Непрочитанные сообщения",
    );
    const row = [...list.querySelectorAll("[data-key]")][divider + 1];
    const isAtTop = row && row.getBoundingClientRect().top - top < 150;
    return divider >= 0 && isAtTop ? row.querySelector("[data-msg-id]")?.getAttribute("data-msg-id") : null;
  });

/** The same as the service knows it. */
async function findFirstUnread(): Promise<string | undefined> {
  const get = (path: string) => world.service.control("GET", `/as/owner/client-api/${path}`);
  const { streams } = (await get("")) as {
    streams: { id: string; unread_threads: { id: string; unread_cursor: string }[] }[];
  };
  const unread = streams.flatMap((stream) =>
    stream.unread_threads.map((thread) => ({ ...thread, stream: stream.id })),
  );
  const { stream, id, unread_cursor } =
    unread.find(({ id }) => id === world.place("long").id) ?? expect.fail("all read");
  const page = `streams/${stream}/threads/${id}/messages?limit=1&cursor=${unread_cursor}`;
  return ((await get(page)) as { messages: { id: string }[] }).messages[0]?.id;
}

test("who leaves in the middle of much that is new goes on right there, and gets to its end at once", async () => {
  const page = await open("owner", "long");
  let next = await findFirstUnread();
  const away: (() => Promise<unknown>)[] = [
    () => sidebarRow(page, "Кира").click(),
    () => page.goto(world.url + world.place("kira-chat").path),
  ];
  for (const leave of away) {
    await expect.poll(() => readFirstUnread(page)).toBe(next);
    await expect.poll(findFirstUnread).not.toBe(next);
    await leave();
    await message(page, "в пятницу дегустация").waitFor();
    next = await findFirstUnread();
    await page.goBack();
  }
  await expect.poll(() => readFirstUnread(page)).toBe(next);

  // The newest messages aren't loaded yet.
  const toEnd = page.getByRole("button", { name: /^Прокрутить к \d+ нов/ });
  await toEnd.click();
  await toEnd.waitFor({ state: "detached" });
});

test("the keyboard alone leads from the sign-in page to an answer", async () => {
  await world.service.control("PUT", "/script", { answers: true, speed: 10 });
  const page = await world.open("/login", { colorScheme: "dark", timezoneId: "Europe/Moscow" });
  const { keyboard } = page;
  await page.getByRole("button", { name: "Веб, В браузере" }).waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await keyboard.press("Tab");
  await keyboard.press("Enter");
  await page.locator("input:focus").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await keyboard.type("9000000001");
  await keyboard.press("Enter");
  await page.getByLabel("Код из SMS").waitFor();
  await expect.poll(() => findBarriers(page)).toEqual([]);
  await keyboard.type("123456");
  await sidebarRow(page, "Кира").waitFor();
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  while (!(await focused())?.startsWith("Кира")) await keyboard.press("Tab");
  await keyboard.press("Enter");
  await page.locator("textarea:focus").waitFor();
  const answers = message(page, "").and(page.getByRole("group", { name: "Кира" }));
  const before = await answers.count();
  await keyboard.type("Привет! Это я");
  await keyboard.press("Enter");
  await message(page, "Привет! Это я").waitFor();
  await expect.poll(() => answers.count()).toBeGreaterThan(before);
});
