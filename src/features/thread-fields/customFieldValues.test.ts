import { expect, test } from "vitest";
import { parseDateValue, toStoredId, toStoredText, wireIdList } from "./customFieldValues";

test.each([
  ["NUMBER", " 12.5 ", 12.5],
  ["NUMBER", "много", null],
  ["NUMBER", " ", null],
  ["TEXT", " с полями ", " с полями "],
  ["TEXT", "  ", null],
  ["LINK", "https://example.com", "https://example.com"],
])("into a field of type %s %j goes as %j", (type, typed, stored) => {
  expect(toStoredText(type, typed)).toBe(stored);
});

test("ids are kept as the service writes them", () => {
  expect(["12", "0192b4c6-7a10-7c3e-8f00-1a2b3c4d5e6f"].map(toStoredId)).toEqual([
    12,
    "0192b4c6-7a10-7c3e-8f00-1a2b3c4d5e6f",
  ]);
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
