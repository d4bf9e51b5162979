import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAbortError, isAbortError, raceWithSignal, sleepWithSignal } from "./abort";
import { sharedPromise } from "./sharedPromise";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a wait ends at the moment it is cancelled", async () => {
  const controller = new AbortController();
  const wait = sleepWithSignal(1000, controller.signal);
  controller.abort();
  await expect(wait).rejects.toSatisfy(isAbortError);
  expect(vi.getTimerCount()).toBe(0);
});

test("cancelling one waiter leaves the work to the others", async () => {
  const controller = new AbortController();
  let finish: (value: string) => void = () => {};
  const work = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const impatient = raceWithSignal(work, controller.signal);
  controller.abort();
  finish("готово");
  await expect(impatient).rejects.toSatisfy(isAbortError);
  await expect(work).resolves.toBe("готово");
});

test("a shared piece of work runs once, and again after it failed", async () => {
  const start = vi.fn(() => Promise.reject(createAbortError()));
  const both = [sharedPromise("k", start), sharedPromise("k", start)];
  await Promise.allSettled(both);
  expect(start).toHaveBeenCalledTimes(1);
  await sharedPromise("k", start).catch(() => {});
  expect(start).toHaveBeenCalledTimes(2);
});
