import { expect, test } from "vitest";
import { hasSameContent } from "./hasSameContent";

const item = {};

test.each([
  ["a number that is none", Number.NaN, Number.NaN, true],
  ["lists", [item, 1], [item, 1], true],
  ["a longer list", [item], [item, 1], false],
  ["records", { a: item, b: 1 }, { b: 1, a: item }, true],
  ["a field that is missing, not empty", { a: undefined }, { b: undefined }, false],
  ["a further field", { a: 1 }, { a: 1, b: undefined }, false],
  ["equal items that are not the same", { a: {} }, { a: {} }, false],
  ["maps", new Map([["a", item]]), new Map([["a", item]]), true],
  ["a map with another value", new Map([["a", 1]]), new Map([["a", 2]]), false],
  ["sets", new Set([item, 1]), new Set([1, item]), true],
  ["a set with another item", new Set([1]), new Set([2]), false],
  ["a list and nothing", [], null, false],
])("%s", (_, a, b, isSame) => {
  expect(hasSameContent(a, b)).toBe(isSame);
  expect(hasSameContent(b, a)).toBe(isSame);
});
