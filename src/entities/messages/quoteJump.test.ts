// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { highlightQuoteInMessage, rememberQuoteJump, takeQuoteJump } from "./quoteJump";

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

describe("the quoted place", () => {
  const message = document.createElement("p");
  message.innerHTML = "да, <b>нет</b>, да, да";
  const highlights = new Map<string, { range: Range }>();
  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal("CSS", { highlights });
    vi.stubGlobal(
      "Highlight",
      class {
        constructor(readonly range: Range) {}
      },
    );
  });

  test("is found among equal ones and shown for a moment", () => {
    expect(highlightQuoteInMessage(message, "да", 1)).toBe(true);
    const range = highlights.get("reply-quote")?.range;
    expect([range?.toString(), range?.startContainer.textContent, range?.startOffset]).toEqual([
      "да",
      ", да, да",
      2,
    ]);
    vi.advanceTimersByTime(2500);
    expect(highlights.size).toBe(0);
  });

  test("may lie across bold text, and may be gone", () => {
    expect(highlightQuoteInMessage(message, " да, нет, ", 5)).toBe(true);
    expect(highlights.get("reply-quote")?.range.toString()).toBe("да, нет,");
    expect(highlightQuoteInMessage(message, "никогда")).toBe(false);
    vi.runAllTimers();
  });
});
