import { expect, test } from "vitest";
import { chooseToolbarDensity } from "./toolbarDensity";

const measured = { full: 500, compact: 400, overflow: 300, minimal: 300 };

test.each([
  ["names of the views need a very wide screen", "full", 1599, "compact"],
  ["and come back on one", "compact", 1600, "full"],
  ["what fits stays", "compact", 556, "compact"],
  ["what doesn't fit gets denser", "compact", 555, "overflow"],
  ["the title goes last", "overflow", 455, "minimal"],
  ["nothing is denser than that", "minimal", 100, "minimal"],
  ["a pixel more brings nothing back", "overflow", 557, "overflow"],
  ["some more do", "overflow", 580, "compact"],
  ["several steps back at once", "minimal", 900, "compact"],
] as const)("%s", (_promise, current, available, next) => {
  expect(chooseToolbarDensity(current, { available, measured })).toBe(next);
});

test("a toolbar goes back only to what it has measured", () => {
  expect(chooseToolbarDensity("overflow", { available: 900, measured: { overflow: 300 } })).toBe("overflow");
  expect(chooseToolbarDensity("compact", { available: 100, measured: {} })).toBe("compact");
});
