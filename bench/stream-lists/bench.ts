import type { Page } from "playwright-core";
import { openWorld, type TestWorld } from "../../e2e/world.ts";
import { markAct, readLongestTask, traceMainThread } from "../conversation/mainThread.ts";
import { median } from "../median.ts";
import type { TableRow } from "../run";

const ROUNDS = 5;
const [FEW, MANY] = [300, 10_000];

/** For how long a stream's page can't answer, at worst, while one sorts, filters and scrolls all of its chats. */
export async function benchStreamLists(): Promise<TableRow[]> {
  const world = await openWorld({ inWholeBrowser: true });
  try {
    await world.reset();
    const stream = world.place("support");
    const few = await measure(world, stream.path);
    for (let number = FEW; number < MANY; number++) {
      const body = { title: `Chat ${number}` };
      await world.service.control("POST", `/as/owner/client-api/streams/${stream.id}/threads`, body);
    }
    const many = await measure(world, stream.path);
    return [...few].map(([act, times]) => {
      const [a, b] = [median(times), median(many.get(act) ?? [])];
      return {
        "longest task, ms": act,
        [`${FEW} chats`]: a.toFixed(0),
        [`${MANY} chats`]: `${b.toFixed(0)} (${(b / a).toFixed(2)} ×)`,
      };
    });
  } finally {
    await world.stop();
  }
}

async function measure(world: TestWorld, path: string): Promise<Map<string, number[]>> {
  const page = await world.open(path, { user: "owner" });
  const rest = () => page.waitForTimeout(1000);
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();

  const row = page.getByRole("row").nth(1);
  await row.hover();
  // Until all chats are there.
  while ((await page.getByRole("table").getAttribute("aria-rowcount")) === "-1") await scroll(page, 20_000);
  await rest();

  const endTrace = await traceMainThread(page);
  const act = async (name: string, doIt: () => Promise<unknown>) => {
    await markAct(page, name);
    await doIt();
    await rest();
    await markAct(page, "other");
  };
  for (let round = 0; round < ROUNDS; round++) {
    await act("table: scroll", () => scroll(page, round % 2 ? 3000 : -3000));
    // The third press leads back to the order in which all chats are loaded.
    for (const _ of [1, 2, 3]) await act("table: sort", () => press("Название"));
    await press("Фильтры чатов");
    const mentioned = page.getByRole("switch", { name: "Меня упомянули" });
    for (const _ of [1, 2]) await act("table: filter", () => mentioned.click());
    await page.keyboard.press("Escape");
    await row.hover();
  }

  await press("Канбан");
  await page.getByRole("region").getByRole("listitem").first().hover();
  for (let round = 0; round < ROUNDS; round++) {
    await act("board: scroll", () => scroll(page, round % 2 ? -3000 : 3000));
    await press("Сортировка чатов");
    for (const name of ["По названию", "Без сортировки"]) {
      await act("board: sort", () => page.getByRole("menuitemradio", { name }).click());
    }
    await page.keyboard.press("Escape");
    await page.getByRole("region").getByRole("listitem").first().hover();
  }
  const times = readLongestTask(await endTrace());
  await page.context().close();
  times.delete("other");
  return times;
}

async function scroll(page: Page, distance: number): Promise<void> {
  for (let step = 0; step < 10; step++) {
    await page.mouse.wheel(0, distance);
    await page.waitForTimeout(30);
  }
}
