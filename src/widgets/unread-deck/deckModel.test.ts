import { expect, test } from "vitest";
import { autoAdvanceTarget, buildDeck, pickShownCard, stepCard } from "./deckModel";

const face = (id: string, ts: number | null, unread: number) => ({ id, ts, unread, title: id, preview: "" });
const deck = buildDeck([face("old", 1, 2), face("read", 9, 0), face("new", 5, 1), face("unknown", null, 3)]);
const allRead = buildDeck([face("a", 1, 0), face("b", 2, 0)]);

test("what waits for the viewer lies on top, the newest first; with nothing unread, the newest chat", () => {
  expect(deck.queue).toEqual(["new", "old", "unknown"]);
  expect(pickShownCard(deck, undefined)).toBe("new");
  expect(pickShownCard(deck, "read")).toBe("read");
  expect(pickShownCard(deck, "gone")).toBe("new");
  expect(pickShownCard(allRead, undefined)).toBe("b");
  expect(pickShownCard(buildDeck([]), "gone")).toBeNull();
});

test.each([
  ["new", 1, "old"],
  ["new", -1, "unknown"],
  ["unknown", 1, "new"],
  ["read", 1, "new"],
  ["read", -1, "unknown"],
] as const)("from %s by %i one comes to %s", (current, direction, next) => {
  expect(stepCard(deck, current, direction)).toBe(next);
});

test("a deck turns by itself only from what is read, and stays when nothing else waits", () => {
  expect(autoAdvanceTarget(deck, "read")).toBe("new");
  expect(autoAdvanceTarget(deck, "old")).toBeNull();
  expect(autoAdvanceTarget(allRead, "a")).toBeNull();
  expect(stepCard(allRead, "a", 1)).toBeNull();
  expect(stepCard(buildDeck([face("only", 1, 1)]), "only", 1)).toBeNull();
});
