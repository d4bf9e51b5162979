/*
 * Folds a run of news through nextTurn, starting from "over", and checks the turn that is left.
 */
import { expect, test } from "vitest";
import { nextTurn, type Turn, type TurnNews } from "./turn";

test.each<[string, TurnNews[], Turn]>([
  ["an answer ends it", ["asked", "thinking", "answered"], "over"],
  ["an app that only pauses still owes its answer", ["asked", "thinking", "paused"], "running"],
  ["once the viewer has stopped it, a pause is the end", ["asked", "stop", "paused"], "over"],
  ["a refused stop leaves it at work", ["thinking", "stop", "stopRefused"], "running"],
  ["what was under way may still think after the stop", ["asked", "stop", "thinking"], "stopping"],
  ["there is nothing to stop after the end", ["asked", "silent", "stop", "stopRefused"], "over"],
])("%s", (_, news, expected) => {
  // The turn is carried from one piece of news to the next: asked, stop, paused goes through
  // "running" and "stopping" to "over".
  expect(news.reduce(nextTurn, "over")).toBe(expected);
});
