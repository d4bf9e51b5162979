import { afterEach, expect, test } from "vitest";
import { i18n } from "../i18n/translate";
import { readNumber, readWholeNumber, writeNumber } from "./typedNumber";

afterEach(() => i18n.changeLanguage("ru"));

test.each([
  ["1,5", 1.5],
  [" 60\u00a0000,5 ", 60_000.5],
  ["\u22122.75", -2.75],
  ["1e3", 1000],
  ["\u0661\u066b\u0665", 1.5],
  ["\u06f4\u06f2", 42],
  ["0", 0],
  ["24-30", null],
  ["1,500.50", null],
  ["0x10", null],
  ["много", null],
  [" ", null],
])("%j is the number %j", (text, number) => {
  expect(readNumber(text)).toBe(number);
});

test.each([
  ["60 000,5", 60_000, 60_000],
  ["1\u00a0250.5 токенов", 1250, 1250],
  ["1,500.50", 1500, 1500],
  ["1.500,50", 1500, 1500],
  ["1,500,000", 1_500_000, 1_500_000],
  ["1,500", 1, 1500],
  ["1250,5", 1250, 1250],
  ["\u06f1\u06f2\u06f3", 123, 123],
  ["007", 7, 7],
  ["123456789", 12_345_678, 12_345_678],
  ["0,5", 0, 0],
  ["много", null, null],
])("%j is %j whole tokens, in English %j", async (text, russian, english) => {
  expect(readWholeNumber(text, 8)).toBe(russian);
  await i18n.changeLanguage("en");
  expect(readWholeNumber(text, 8)).toBe(english);
});

test("a number is shown as people write it, and read again", async () => {
  expect(writeNumber(-1.5)).toBe("-1,5");
  await i18n.changeLanguage("en");
  expect(writeNumber(1.5)).toBe("1.5");
});
