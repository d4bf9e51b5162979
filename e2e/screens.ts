import type { Page } from "playwright-core";
import { field, message, messages, retries, write } from "./chatPage.ts";
import type { OpenOptions, Place, TestWorld } from "./world.ts";

/** A state of the client that a design was drawn for. */
interface Screen {
  /** The key of a place in the demo world, or a path. */
  place: string;
  /** What stands in the middle of the view. */
  message?: string;
  isSignedOut?: boolean;
  /** Kira answers at once. */
  isAnswered?: boolean;
  /** Until all of it is there. */
  prepare(page: Page): Promise<unknown>;
}

const seeMessages = (page: Page) => messages(page).first().waitFor();
const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first().click();

async function sendCode(page: Page, phone: string) {
  await press(page, "Веб, В браузере");
  await page.getByLabel("Номер телефона").fill(phone);
  await page.keyboard.press("Enter");
  await page.getByLabel("Код из SMS").waitFor();
}

const SCREENS: Record<string, Screen> = {
  "sign-in-choice": {
    place: "/login",
    isSignedOut: true,
    prepare: (page) => page.getByRole("button", { name: "Веб, В браузере" }).waitFor(),
  },
  "sign-in-phone": { place: "/login", isSignedOut: true, prepare: (page) => press(page, "Веб, В браузере") },
  "sign-in-code": { place: "/login", isSignedOut: true, prepare: (page) => sendCode(page, "9000000001") },
  "sign-in-name": {
    place: "/login",
    isSignedOut: true,
    async prepare(page) {
      await sendCode(page, "9000000005");
      await page.keyboard.type("123456");
      await page.getByLabel("Имя").waitFor();
    },
  },
  chats: { place: "/", prepare: (page) => page.getByRole("button", { name: /^Борис/ }).waitFor() },
  chat: { place: "team", prepare: seeMessages },
  "chat-personal": { place: "kira-chat", prepare: seeMessages },
  "chat-talk": {
    place: "kira-chat",
    isAnswered: true,
    async prepare(page) {
      await seeMessages(page);
      await write(page, "Привет! Как там пекарня? Пришли фото");
      await message(page, "Вот, вид из окна:").waitFor();
      const question = "Красота! А какая реакция на новую витрину?";
      await write(page, question);
      await message(page, question).getByText("Кира").waitFor();
      await write(page, "Во сколько начинаем? Можно голосом");
      await page.getByTestId("voice-attachment").waitFor();
    },
  },
  "chat-history": { place: "long", prepare: (page) => page.getByText("Непрочитанные сообщения").waitFor() },
  "chat-menu": {
    place: "team",
    async prepare(page) {
      await message(page, "Встреча переезжает").click({ button: "right" });
      await page.getByRole("menuitem", { name: "Ответить", exact: true }).waitFor();
    },
  },
  "chat-failed": {
    place: "boris-chat",
    async prepare(page) {
      await seeMessages(page);
      await page.context().setOffline(true);
      for (const text of ["Это сообщение не ушло", "И это тоже"]) await write(page, text);
      await retries(page).nth(1).waitFor();
      await field(page).fill("А это ещё пишется");
      await message(page, "И это тоже").hover();
    },
  },
  "chat-details": {
    place: "team",
    async prepare(page) {
      await press(page, "Открыть детали чата");
      await page.getByRole("region", { name: "Участники" }).getByRole("listitem").first().waitFor();
    },
  },
  "chat-pictures": { place: "gallery", message: "Три:", prepare: seeMessages },
  "chat-files": { place: "gallery", message: "Голосовое сообщение:", prepare: seeMessages },
  "chat-cards": { place: "gallery", message: "Карточка 1:", prepare: seeMessages },
  "chat-events": { place: "gallery", prepare: seeMessages },
  "chat-notices": { place: "system", prepare: (page) => page.getByText("Предложение передачи").waitFor() },
  stream: {
    place: "dev",
    // Phones have cards in place of rows.
    prepare: (page) => page.getByText("Корзина теряет позиции").first().waitFor(),
  },
  "new-chat": {
    place: "/",
    async prepare(page) {
      await press(page, "Добавить");
      const options = page.getByRole("menu").or(page.getByRole("dialog", { name: "Создать" }));
      await options.getByText("Чат", { exact: true }).click();
      await page.getByRole("dialog", { name: "Новый чат" }).getByRole("button", { name: "Софья" }).waitFor();
    },
  },
  profile: { place: "/profile", prepare: (page) => page.getByText("Анна").first().waitFor() },
  settings: { place: "/settings", prepare: (page) => page.getByText("Анна").first().waitFor() },
  "not-found": {
    place: "/nowhere",
    prepare: (page) => page.getByRole("heading", { name: "Страница не найдена" }).waitFor(),
  },
};

export const SCREEN_NAMES = Object.keys(SCREENS);

/** In a demo world that was just reset, with all that belongs to the screen. */
export async function openScreen(world: TestWorld, name: string, look: OpenOptions): Promise<Page> {
  const screen = SCREENS[name];
  if (!screen) throw new Error(`There is no screen "${name}", only ${SCREEN_NAMES.join(", ")}`);
  await world.service.control("PUT", "/script", { answers: Boolean(screen.isAnswered), speed: 10 });
  const place = screen.place.startsWith("/") ? undefined : world.place(screen.place);
  const path = place?.path ?? screen.place;
  const hash = place && screen.message ? `#msg-${await findMessage(world, place, screen.message)}` : "";
  const user = screen.isSignedOut ? undefined : "owner";
  const page = await world.open(path + hash, { user, timezoneId: "Europe/Moscow", ...look });
  await screen.prepare(page);
  if (hash) await message(page, screen.message ?? "").waitFor();
  return page;
}

async function findMessage(world: TestWorld, { id, stream_id }: Place, text: string) {
  const path = `/as/owner/client-api/streams/${stream_id}/threads/${id}/messages?limit=200`;
  const { messages } = (await world.service.control("GET", path)) as {
    messages: { id: string; text: string }[];
  };
  return messages.find((message) => message.text === text)?.id;
}
