import type { Page } from "playwright-core";

/** What can be taken back for some seconds can be so until `act` is over, however slow the machine. */
export async function withTimeToUndo(page: Page, act: () => Promise<unknown>): Promise<void> {
  const original = await page.evaluateHandle(() => {
    const { setTimeout } = window;
    const isOffer = (ms?: number) => ms !== undefined && ms >= 5000 && ms <= 15_000;
    const setPatiently = (run: TimerHandler, ms?: number, ...given: unknown[]) =>
      setTimeout(run, isOffer(ms) ? 600_000 : ms, ...given);
    Object.assign(window, { setTimeout: setPatiently });
    return setTimeout;
  });
  await act();
  await original.evaluate((setTimeout) => void Object.assign(window, { setTimeout }));
}
