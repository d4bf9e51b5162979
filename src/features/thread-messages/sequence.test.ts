import { expect, test } from "vitest";
import { createSequenceTracker, seedSequenceFromCacheHead } from "./sequence";

test.each([
  ["without a hole, at the newest", [10, 9, 8], 10],
  ["below the deepest of several holes", [10, 8, 7, 5, 4, 3], 5],
  ["whatever the order, and without numbers", [7, null, 9, 10, 7], 7],
  ["not below a hole that is long past", [20, 19, 18, 17, 16, 15, 3], 20],
  ["nowhere, when nothing is known", [null], undefined],
])("catching up begins %s", (_name, sequences, start) => {
  expect(seedSequenceFromCacheHead(sequences.map((sequence) => ({ sequence })))).toBe(start);
});

test("a message tells by its number whether one is missing before it", () => {
  const tracker = createSequenceTracker();
  expect(tracker.classify("5", 7)).toBe("apply");
  tracker.advance("5", 5);
  tracker.advance("5", 3);
  expect([4, 5, 6, 8, null].map((sequence) => tracker.classify("5", sequence))).toEqual([
    "duplicate",
    "duplicate",
    "apply",
    "gap",
    "apply",
  ]);
});
