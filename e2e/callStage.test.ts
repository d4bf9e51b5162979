import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openJourneyWorld } from "./journeyWorld.ts";
import { PHONE } from "./world.ts";

const world = await openJourneyWorld();

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/** As others do it, in other clients. */
const inCall = (deed: { do: string; user?: string }) => world.service.control("POST", "/calls/team", deed);

async function enter(user: string): Promise<Page> {
  const { id } = world.place("team");
  const page = await world.open(`/call.html?thread=${id}&kind=chat&join=1`, { user });
  await press(page, "Присоединиться");
  await page.getByRole("button", { name: "Выключить микрофон" }).waitFor();
  return page;
}

test("among six people every screen can be seen, a new one before all others, and who is still being called", async () => {
  const anna = await enter("owner");
  for (const user of ["member", "admin", "timur"]) await inCall({ do: "join", user });
  const kira = await enter("kira");
  const ilya = await enter("ilya");
  const sees = (label: string) =>
    expect
      .poll(() =>
        anna
          .getByLabel(label, { exact: true })
          .evaluateAll(([video]) => (video as HTMLVideoElement | undefined)?.videoWidth),
      )
      .toBeGreaterThan(0);

  await press(kira, "Показать экран");
  await sees("Экран: Кира");
  await press(ilya, "Показать экран");
  await sees("Экран: Илья");
  await press(anna, "Показать крупно: Кира");
  await sees("Экран: Кира");

  await anna.getByRole("button", { name: /^ещё/ }).click();
  await press(anna, "Показать крупно: Тимур");
  await anna.getByRole("button", { name: "Открепить" }).waitFor({ state: "attached" });
  await press(ilya, "Остановить показ экрана");
  await press(ilya, "Показать экран");
  await sees("Экран: Илья");

  await inCall({ do: "invite", user: "emma" });
  await press(anna, "Отменить вызов: Эмма");
  await anna.getByText("Приглашение отменено").waitFor();
});

test("a guest sees on his phone that the call is written down, also while nothing is recorded, and finds the way out however large his text is", async () => {
  const { id } = world.place("team");
  const as = (method: string, path: string, body = {}) =>
    world.service.control(method, `/as/owner/client-api/${path}`, body);
  await as("PATCH", `chats/${id}`, { is_call_transcription: true });
  await inCall({ do: "start", user: "kira" });
  const { url } = (await as("POST", `calls/${id}/invite_keys`)) as { url: string };
  const guest = await world.open(url, { viewport: PHONE, hasTouch: true, isMobile: true });
  await guest.getByLabel("Ваше имя").fill("Олег");
  await press(guest, "Присоединиться");
  const mark = guest.getByText("Расшифровка", { exact: true });
  await mark.waitFor();
  await inCall({ do: "agent_lost" });
  await mark.waitFor({ state: "detached" });

  // Nobody is caught in a call by the size of his text.
  await guest.setViewportSize({ width: 320, height: 640 });
  await guest.addStyleTag({ content: ":root { font-size: 28px }" });
  const leave = guest.getByRole("button", { name: "Выйти из звонка" });
  const endOf = async () => {
    const { x, width } = (await leave.boundingBox()) ?? { x: 0, width: Infinity };
    return x + width;
  };
  await expect.poll(endOf).toBeLessThanOrEqual(320);
});
