import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { field as fieldOf } from "./chatPage.ts";
import { type KitSite, openKitSite } from "./kitSite.ts";
import { transitionsEnd } from "./transitionsEnd.ts";
import { PHONE } from "./world.ts";

let kit: KitSite;
beforeAll(async () => {
  kit = await openKitSite();
});
afterAll(() => kit?.stop());

const messagesOf = (page: Page) => page.getByRole("list", { name: "Сообщения" }).getByRole("listitem");
const chipsOf = (page: Page) => page.getByRole("button", { name: "Удалить вложение" });

test("one writes, mentions, answers and corrects with the keyboard alone", async () => {
  const page = await kit.open("Composer");
  const field = fieldOf(page);
  const { keyboard } = page;
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);

  await keyboard.press("Control+ArrowUp");
  await page.getByText("Ответ на Мария Орлова").waitFor();
  await keyboard.type("Зову  сюда");
  for (let step = 0; step < 5; step++) await keyboard.press("ArrowLeft");
  await keyboard.type("@");
  const names = page.getByRole("listbox", { name: "Подсказки упоминаний" });
  await names.waitFor();
  await keyboard.press("ArrowUp");
  expect(await names.getByRole("option", { selected: true }).textContent()).toContain("@all");
  await keyboard.press("ArrowDown");
  await keyboard.press("ArrowDown");
  await keyboard.press("Enter");
  // At once, as fast fingers do.
  await keyboard.type("!");
  await keyboard.press("Control+b");
  await keyboard.press("Control+z");
  expect(await field.inputValue()).toBe("Зову @Тимур Ахметов! сюда");

  await keyboard.press("Escape");
  await page.getByText("Ответ на Мария Орлова").waitFor({ state: "detached" });
  await keyboard.press("Enter");
  await messagesOf(page).filter({ hasText: "Зову @[user:2]! сюда" }).waitFor();
  await expect.poll(() => messagesOf(page).last().getAttribute("data-status")).toBe("sent");

  await keyboard.press("ArrowUp");
  expect(await field.inputValue()).toBe("Зову @Тимур Ахметов! сюда");
  await keyboard.press("End");
  await keyboard.type(" и ты");
  await keyboard.press("Enter");
  await messagesOf(page).filter({ hasText: "Зову @[user:2]! сюда и ты" }).waitFor();
  await expect.poll(() => field.inputValue()).toBe("");
  await page.close();
});

test("a word that an input method is putting together is not sent", async () => {
  const page = await kit.open("Composer");
  const field = fieldOf(page);
  await field.focus();
  const devtools = await page.context().newCDPSession(page);
  const sent = await messagesOf(page).count();
  await devtools.send("Input.imeSetComposition", { text: "@に", selectionStart: 2, selectionEnd: 2 });
  expect(await page.getByRole("listbox").count()).toBe(0);
  // The input method keeps the key to itself; the page only hears of it.
  await devtools.send("Input.dispatchKeyEvent", { type: "rawKeyDown", key: "Enter", code: "Enter" });
  expect(await field.inputValue()).toBe("@に");
  await devtools.send("Input.insertText", { text: "日本" });
  await page.keyboard.press("Enter");
  await expect.poll(() => messagesOf(page).count()).toBe(sent + 1);
  expect(await messagesOf(page).last().textContent()).toContain("日本");
  await page.close();
});

test("files come from the clipboard, by dropping and from the menu, each once", async () => {
  const page = await kit.open("Composer", { permissions: ["clipboard-read", "clipboard-write"] });
  const field = fieldOf(page);
  await field.focus();
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(2, 2);
    canvas.getContext("2d")?.fillRect(0, 0, 2, 2);
    const picture = await canvas.convertToBlob({ type: "image/png" });
    await navigator.clipboard.write([new ClipboardItem({ "image/png": picture })]);
  });
  await page.keyboard.press("Control+V");
  await expect.poll(() => chipsOf(page).count()).toBe(1);
  expect(await field.inputValue()).toBe("");

  const files = await page.evaluateHandle(() => {
    const data = new DataTransfer();
    data.items.add(new File(["план"], "план.txt", { type: "text/plain" }));
    return data;
  });
  await field.dispatchEvent("dragenter", { dataTransfer: files });
  await page.getByText("Бросьте файлы сюда").waitFor();
  await field.dispatchEvent("drop", { dataTransfer: files });
  await page.getByText("Бросьте файлы сюда").waitFor({ state: "detached" });
  expect(await chipsOf(page).count()).toBe(2);

  await page.getByRole("button", { name: "Прикрепить" }).click();
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("menuitem", { name: "Файл" }).click();
  const picked = { name: "список.csv", mimeType: "text/csv", buffer: Buffer.from("1") };
  await (await choosing).setFiles([picked]);
  await expect.poll(() => chipsOf(page).count()).toBe(3);
  await page.getByRole("menu").waitFor({ state: "detached" });
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);

  // Another chat has files of its own, and these wait here.
  await page.getByRole("tab", { name: "Офис на Садовой" }).click();
  await expect.poll(() => chipsOf(page).count()).toBe(0);
  await page.getByRole("tab", { name: "Запуск 4.0" }).click();
  await expect.poll(() => chipsOf(page).count()).toBe(3);
  await page.getByRole("button", { name: "Отправить сообщение" }).click();
  await messagesOf(page).filter({ hasText: "план.txt · список.csv" }).waitFor();
  expect(await chipsOf(page).count()).toBe(0);
  await page.keyboard.type("дальше");
  expect(await field.inputValue()).toBe("дальше");
  await page.close();
});

test("on a phone a finger does it all, and the field keeps the focus", async () => {
  const page = await kit.open("Composer", { viewport: PHONE, hasTouch: true, isMobile: true });
  const field = fieldOf(page);
  const hasFocus = () => field.evaluate((element) => element === document.activeElement);
  expect(await hasFocus()).toBe(false);
  await page.getByRole("button", { name: "Прикрепить" }).tap();
  await page.getByRole("button", { name: "Список задач" }).tap();
  await expect.poll(hasFocus).toBe(true);
  await page.keyboard.type("столы");
  await page.keyboard.press("Enter");
  await page.keyboard.type("@");
  // As the keyboards of phones write every word.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Input.imeSetComposition", { text: "оль", selectionStart: 3, selectionEnd: 3 });
  await expect.poll(() => field.inputValue()).toBe("- [ ] столы\n- [ ] @оль");
  // Firefox scrolls back to a word that a press has ended, and this page would be scrolled to meet a list that still moves.
  await transitionsEnd(page);
  await page.getByRole("option", { name: "Ольга Ким" }).tap();
  await expect.poll(() => field.inputValue()).toBe("- [ ] столы\n- [ ] @Ольга Ким ");
  expect(await hasFocus()).toBe(true);
  await page.getByRole("button", { name: "Отправить сообщение" }).tap();
  await messagesOf(page).filter({ hasText: "- [ ] столы" }).waitFor();
  expect(await field.inputValue()).toBe("");
  // The keyboard stays for the next message.
  expect(await hasFocus()).toBe(true);
  await page.close();
});
