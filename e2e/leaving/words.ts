import { fileURLToPath } from "node:url";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { field, message, retries, sidebarRow } from "../chatPage.ts";

/** Something that a person has in hand when he leaves, each in a chat of its own. */
export interface Words {
  chat: { key: string; title: string };
  write(page: Page): Promise<void>;
  /** Goes on with them after the return, until the service has them. */
  finish(page: Page, hasArrived: () => Promise<boolean>): Promise<void>;
  /** What the service has of them in the end. */
  arrived: string;
}

/** By a click, as a page that is loaded anew would be another way to leave. */
export async function openChat(page: Page, { title }: Words["chat"]) {
  await sidebarRow(page, title).first().click();
  await page.locator("header").getByText(title, { exact: true }).waitFor();
  await message(page, "").first().waitFor();
}

async function choose(page: Page, text: string, action: string) {
  await message(page, text).last().click({ button: "right" });
  await page.getByRole("menuitem", { name: action, exact: true }).click();
}

async function correct(page: Page, text: string, correction: string) {
  await choose(page, text, "Изменить");
  await field(page).fill(correction);
}

/** A sent message is on its way, or asks whether it shall go; its words are no draft besides. */
function sent(chat: Words["chat"], text: string): Words {
  return {
    chat,
    async write(page) {
      await field(page).fill(text);
      await field(page).press("Enter");
    },
    async finish(page, hasArrived) {
      await message(page, text).waitFor();
      expect(await field(page).inputValue()).toBe("");
      const tryAgain = async () => {
        if (await retries(page).count()) await retries(page).press("Enter");
        return hasArrived();
      };
      await expect.poll(tryAgain).toBe(true);
    },
    arrived: text,
  };
}

const HALF_CORRECTION: Words = {
  chat: { key: "vera-chat", title: "Вера" },
  write: (page) => correct(page, "Уже видела", "Ещё не видела"),
  async finish(page) {
    await choose(page, "Уже видела", "Изменить");
    await expect.poll(() => field(page).inputValue()).toBe("Ещё не видела");
    await field(page).press("Enter");
  },
  arrived: "Ещё не видела",
};

const SENT_CORRECTION: Words = {
  chat: { key: "plain", title: "Обеды" },
  async write(page) {
    await correct(page, "Поддерживаю борщ", "Лучше паста");
    await field(page).press("Enter");
  },
  /** The next page sends it by itself. */
  async finish(_, hasArrived) {
    await expect.poll(hasArrived).toBe(true);
  },
  arrived: "Лучше паста",
};

const HALF_ANSWER: Words = {
  chat: { key: "team", title: "Команда" },
  async write(page) {
    await choose(page, "Встреча переезжает", "Ответить");
    await page.getByRole("button", { name: "Прикрепить" }).click();
    const choosing = page.waitForEvent("filechooser");
    await page.getByRole("menuitem", { name: "Файл" }).click();
    await (await choosing).setFiles(fileURLToPath(import.meta.url));
    await field(page).pressSequentially("Зову @Бор");
    await page.getByRole("listbox", { name: "Подсказки упоминаний" }).waitFor();
    await page.keyboard.press("Enter");
    await page.keyboard.type("сюда");
  },
  async finish(page) {
    await expect.poll(() => field(page).inputValue()).toBe("Зову @Борис сюда");
    await page.getByRole("button", { name: "Удалить вложение" }).waitFor();
    await field(page).press("Enter");
  },
  // Whoever was named is still meant, not only called so.
  arrived: expect.stringMatching(/^↩ Зову @\[user:[\w-]+\] сюда \[words\]$/),
};

/** In a tab with a line: the last of them has just gone out. */
export const ONLINE = [
  HALF_CORRECTION,
  SENT_CORRECTION,
  sent({ key: "kira-chat", title: "Кира" }, "Уже иду"),
];

/** In a tab without: only this browser has them. */
export const OFFLINE = [sent({ key: "boris-chat", title: "Борис" }, "Из туннеля"), HALF_ANSWER];
