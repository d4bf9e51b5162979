/*
 * Checks clampListWidth at its limits: both bounds, a window too narrow for both, and an unknown
 * width.
 */
import { expect, test } from "vitest";
import { clampListWidth } from "./listWidth";

test.each([
  [900, 1000, 632],
  [100, 1000, 280],
  [500, 600, 280],
  [900, Number.NaN, 900],
  [900, 0, 900],
])("a list that was %i px wide gets, in a window of %f px, %i px", (width, layoutWidth, expected) => {
  expect(clampListWidth(width, layoutWidth)).toBe(expected);
});
