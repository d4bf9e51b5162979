import { afterEach, expect, test, vi } from "vitest";
import { sharedTimers } from "./sharedTimers";

afterEach(() => void vi.useRealTimers());

test("timers that end in the same second are one, and each can be stopped alone", () => {
  vi.useFakeTimers({ now: 10_000 });
  const called: string[] = [];
  const wait = (name: string, ms: number) => sharedTimers.setTimeout(() => called.push(name), ms);
  const stopped = wait("stopped", 5000);
  wait("first", 4900);
  wait("second", 5000);
  wait("later", 5100);
  expect(vi.getTimerCount()).toBe(2);
  sharedTimers.clearTimeout(stopped);
  vi.advanceTimersByTime(4899);
  expect(called).toEqual([]);
  vi.advanceTimersByTime(101);
  expect(called).toEqual(["first", "second"]);
  vi.advanceTimersByTime(1000);
  expect(called).toEqual(["first", "second", "later"]);
});
