// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  followQuote,
  getSelectionQuote,
  makeReplyQuote,
  quoteOccurrenceIndex,
  replyQuoteMatches,
  toMarkdownQuote,
} from "./replyQuotes";

const TEXT = "да, нет, да, да";
const quote = { text: "да", offset: 9 };

beforeEach(() => {
  document.body.innerHTML = `<p data-msg-id="m1">да, <b>нет</b>, да, да</p><p data-msg-id="m2">ещё</p>`;
});
afterEach(() => {
  document.body.innerHTML = "";
});

function select(from: string, to: string) {
  const [start, end] = [from, to].map((id) => document.querySelector(`[data-msg-id=${id}]`)?.firstChild);
  if (!start || !end) throw new Error("no such message");
  getSelection()?.setBaseAndExtent(start, 0, end, 2);
}

test.each([
  [TEXT, " нет ", { text: "нет", offset: 4 }],
  [TEXT, ` ${TEXT}`, null],
  ["да,\r\nнет,\r\nда", "нет,\nда", { text: "нет,\r\nда", offset: 5 }],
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

test("words stay quoted when the hand that marked them went beyond their message", () => {
  const [message, next] = document.querySelectorAll("p");
  if (!message?.lastChild || !next?.firstChild) throw new Error("no such message");
  getSelection()?.setBaseAndExtent(message.lastChild, 2, next.firstChild, 0);
  expect(getSelectionQuote("m1")?.trim()).toBe("да, да");
});

test("a message that is answered elsewhere stands above the answer, each line marked", () => {
  expect(toMarkdownQuote("  one\r\ntwo \n")).toBe("> one\n> two\n\n");
});

test("a quote is found again by its place in the text", () => {
  expect([replyQuoteMatches(TEXT, quote), replyQuoteMatches("нет", quote)]).toEqual([true, false]);
  expect(quoteOccurrenceIndex(TEXT, quote)).toBe(1);
});

test("a quote goes with its words when the message is corrected before them", () => {
  const quote = { text: "до вторника", offset: 10 };
  expect(followQuote("Исправим до вторника", quote)).toEqual({ ...quote, offset: 9 });
  expect(followQuote("Исправим до среды", quote)).toBe(quote);
  expect(followQuote(undefined, quote)).toBe(quote);
});
