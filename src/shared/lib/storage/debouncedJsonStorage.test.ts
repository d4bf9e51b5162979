// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { debouncedJsonStorage, dropPendingDebouncedWrites } from "./debouncedJsonStorage";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("many changes make one write, with the newest value, on time", () => {
  const storage = debouncedJsonStorage<number>(1000);
  for (let n = 0; n < 50; n++) {
    storage.setItem("k", n);
    vi.advanceTimersByTime(19);
  }
  expect(storage.getItem("k")).toBe(49);
  expect(localStorage.getItem("k")).toBeNull();
  vi.advanceTimersByTime(50);
  expect(localStorage.getItem("k")).toBe("49");
});

test("leaving the page saves at once", () => {
  const storage = debouncedJsonStorage<string>(1000);
  storage.setItem("draft", "слово");
  window.dispatchEvent(new Event("pagehide"));
  expect(localStorage.getItem("draft")).toBe('"слово"');
});

test("dropped writes never land", () => {
  const storage = debouncedJsonStorage<string>(1000);
  storage.setItem("draft", "чужое");
  dropPendingDebouncedWrites();
  vi.advanceTimersByTime(5000);
  window.dispatchEvent(new Event("pagehide"));
  expect(localStorage.getItem("draft")).toBeNull();
});
