import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  getSelectionQuote,
  highlightQuoteInMessage,
  makeReplyQuote,
  quoteOccurrenceIndex,
  rememberQuoteJump,
  replyQuoteFor,
  replyQuoteMatches,
  takeQuoteJump,
  useReplyQuoteStore,
} from "./replyQuotes";

const TEXT = "да, нет, да, да";
const quote = { text: "да", offset: 9 };

beforeEach(() => {
  document.body.innerHTML = `<p data-msg-id="m1">да, <b>нет</b>, да, да</p><p data-msg-id="m2">ещё</p>`;
});
afterEach(() => {
  document.body.innerHTML = "";
  useReplyQuoteStore.getState().reset();
  vi.useRealTimers();
});

function select(from: string, to: string) {
  const [start, end] = [from, to].map((id) => document.querySelector(`[data-msg-id=${id}]`)?.firstChild);
  if (!start || !end) throw new Error("no such message");
  getSelection()?.setBaseAndExtent(start, 0, end, 2);
}

test.each([
  [TEXT, " нет ", { text: "нет", offset: 4 }],
  [TEXT, ` ${TEXT}`, null],
  [TEXT, "никогда", null],
  ["x".repeat(2000), "x".repeat(1025), null],
  [TEXT, " ", null],
])("of %j a reply quotes %j", (text, selection, result) => {
  expect(makeReplyQuote(text, selection)).toEqual(result);
});

test("a selection counts inside one message only", () => {
  select("m1", "m1");
  expect(getSelectionQuote("m1")).toBe("да");
  expect(getSelectionQuote("m2")).toBeNull();
  select("m1", "m2");
  expect(getSelectionQuote("m1")).toBeNull();
});

test("a quote goes only with a reply to its own message", () => {
  const { setQuote } = useReplyQuoteStore.getState();
  setQuote(7, "m1", quote);
  expect(replyQuoteFor("7", "m1")).toBe(quote);
  expect([replyQuoteFor("7", "m2"), replyQuoteFor("7", null), replyQuoteFor("8", "m1")]).toEqual([
    null,
    null,
    null,
  ]);
  setQuote("7", "m2", null);
  expect(replyQuoteFor("7", "m1")).toBeNull();
});

test("a jump brings its quote along for ten seconds, once", () => {
  vi.useFakeTimers();
  rememberQuoteJump("m1", quote);
  expect([takeQuoteJump("m2"), takeQuoteJump("m1"), takeQuoteJump("m1")]).toEqual([null, quote, null]);
  rememberQuoteJump("m1", quote);
  vi.advanceTimersByTime(10_000);
  expect(takeQuoteJump("m1")).toBeNull();
});

describe("the quoted place", () => {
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
    expect([replyQuoteMatches(TEXT, quote), replyQuoteMatches("нет", quote)]).toEqual([true, false]);
    expect(quoteOccurrenceIndex(TEXT, quote)).toBe(1);
    const message = document.querySelector("[data-msg-id=m1]") as Element;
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
    const message = document.querySelector("[data-msg-id=m1]") as Element;
    expect(highlightQuoteInMessage(message, " да, нет, ", 5)).toBe(true);
    expect(highlights.get("reply-quote")?.range.toString()).toBe("да, нет,");
    expect(highlightQuoteInMessage(message, "никогда")).toBe(false);
    vi.runAllTimers();
  });
});
