import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { resetSingleFlights, runSingleFlight } from "./singleFlight";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  resetSingleFlights();
  vi.useRealTimers();
});

const sleep = (ms: number) => new Promise((done) => setTimeout(done, ms));

test("a burst runs at once and, when nothing newer covered it, once more at the end of the window", async () => {
  const run = vi.fn(() => Promise.resolve());
  await runSingleFlight("a", { windowMs: 700 }, run);
  vi.advanceTimersByTime(1);
  const later = [1, 2, 3].map(() => runSingleFlight("a", { windowMs: 700 }, run));
  expect(run).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(700);
  await Promise.all(later);
  expect(run).toHaveBeenCalledTimes(2);
});

test("what comes up during a run is looked at when it ends", async () => {
  const run = vi.fn(() => sleep(100));
  const first = runSingleFlight("a", { windowMs: 0 }, run);
  void runSingleFlight("a", { windowMs: 0, rerunGuard: () => true }, run);
  await vi.advanceTimersByTimeAsync(250);
  await first;
  expect(run).toHaveBeenCalledTimes(2);
});

test("a failed run is told to the one who started it and blocks nobody after", async () => {
  await expect(
    runSingleFlight("a", { windowMs: 0 }, () => Promise.reject(new Error("нет"))),
  ).rejects.toThrow();
  const run = vi.fn(() => Promise.resolve());
  await runSingleFlight("a", { windowMs: 0 }, run);
  expect(run).toHaveBeenCalledTimes(1);
});
