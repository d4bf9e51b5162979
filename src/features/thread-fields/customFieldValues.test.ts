import { expect, test } from "vitest";
import { parseDateValue, toStoredText, wireIdList } from "./customFieldValues";

test.each([
  ["NUMBER", " 12,5 ", 12.5],
  ["NUMBER", "24-30", undefined],
  ["NUMBER", " ", null],
  ["TEXT", " с полями ", " с полями "],
  ["TEXT", "  ", null],
  ["LINK", "https://example.com", "https://example.com"],
])("into a field of type %s %j goes as %j", (type, typed, stored) => {
  expect(toStoredText(type, typed)).toBe(stored);
});

test("a list of ids is read whatever form they have", () => {
  expect([wireIdList([5, " 6", ""]), wireIdList("5")]).toEqual([["5", "6"], []]);
});

test("what names no time leaves a date empty", () => {
  const day = Date.UTC(2026, 2, 12);
  expect([day, "2026-03-12", "", 0, null, "скоро"].map(parseDateValue)).toEqual([
    day,
    day,
    null,
    null,
    null,
    null,
  ]);
});
