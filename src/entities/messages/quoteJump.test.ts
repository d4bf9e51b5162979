import { afterEach, expect, test, vi } from "vitest";
import { rememberQuoteJump, takeQuoteJump } from "./quoteJump";

const quote = { text: "да", offset: 9 };

afterEach(() => void vi.useRealTimers());

test("a jump brings its quote along for ten seconds, once", () => {
  vi.useFakeTimers();
  rememberQuoteJump("m1", quote);
  expect([takeQuoteJump("m2"), takeQuoteJump("m1"), takeQuoteJump("m1")]).toEqual([null, quote, null]);
  rememberQuoteJump("m1", quote);
  vi.advanceTimersByTime(10_000);
  expect(takeQuoteJump("m1")).toBeNull();
});
