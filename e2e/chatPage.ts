import type { Page } from "playwright-core";

/** On the home page of wide screens. */
export const FOLDER_COLUMN = '[data-testid^="chats-folder-column-"]';

/** Where a chat or a stream stands in the list beside the page, and not among recent places or in folders. */
export const sidebarRow = (page: Page, name: string) =>
  page
    .getByRole("button", { name: new RegExp(`^${name}`) })
    .and(page.locator(`:not(nav[aria-label="Недавние"] *, ${FOLDER_COLUMN} *)`));
/** The card of a stream there, which shows its chats one after the other. */
export const streamCard = (page: Page, name: string) =>
  page
    .getByRole("group", { name: `${name}, команда` })
    .and(page.locator(`:not(${FOLDER_COLUMN} *)`))
    .getByTestId("stack-card-face");
export const pathOf = (page: Page) => new URL(page.url()).pathname;

/** What every window runs, whatever it shows, comes only then. Before that it hears of no other, as that of a call. */
export const startIsOver = (page: Page) =>
  page.waitForFunction(() =>
    performance.getEntriesByType("resource").some(({ name }) => name.includes("/services-")),
  );

export const field = (page: Page) => page.getByRole("textbox", { name: "Текст сообщения" });
export const messages = (page: Page) => page.getByRole("log", { name: "Сообщения" }).getByRole("group");
export const message = (page: Page, text: string) => messages(page).filter({ hasText: text });
/** The whole of it, as it is painted: where the list gets another height, its rows go along only within the next frame. */
export const isInView = (page: Page, messageId: string | undefined) =>
  page.getByRole("log", { name: "Сообщения" }).evaluate((list, id) => {
    const row = list.querySelector(`[data-msg-id="${id}"]`);
    if (!row) return false;
    return new Promise<boolean>((tell) => {
      const observer = new IntersectionObserver(([seen]) => {
        observer.disconnect();
        // A row that has just gone has no height that could be cut.
        tell(
          seen?.isIntersecting === true && seen.intersectionRect.height >= seen.boundingClientRect.height - 1,
        );
      });
      observer.observe(row);
    });
  }, messageId);
export const retries = (page: Page) => page.getByRole("button", { name: "Повторить отправку" });

/** Until the message is on the writer's own screen, sent or not. */
export async function write(page: Page, text: string) {
  await field(page).fill(text);
  await page.getByRole("button", { name: "Отправить сообщение" }).click();
  await message(page, text).waitFor();
}
