import { afterAll, expect, test } from "vitest";
import { openDesktop } from "./desktopWorld.ts";

const { service, electron, mainWindow, page, stop } = await openDesktop("owner");
afterAll(stop);
const { standIn } = electron;

test("closed by its button, it still hears messages, and a click on a notification leads to them", async () => {
  await page.getByText("Кира").first().waitFor();
  await page.evaluate(() => Object.assign(window, { stays: true }));
  mainWindow.close();
  expect(mainWindow.isMinimized()).toBe(true);

  await service.control("POST", "/messages", { thread: "kira-chat", user: "kira", text: "Проверка связи" });
  await expect.poll(() => standIn.notifications).toHaveLength(1);
  const [notification] = standIn.notifications;
  expect(notification?.options).toMatchObject({ body: "Проверка связи" });
  await expect.poll(() => standIn.trays[0]?.tooltip).toMatch(/^Quillo · \d+ непрочитанн/);

  notification?.emit("click");
  await page.waitForURL(/#msg-|chats/);
  await page.getByText("Проверка связи").last().waitFor();
  expect(mainWindow.isMinimized()).toBe(false);
  expect(await page.evaluate(() => "stays" in window)).toBe(true);
});
