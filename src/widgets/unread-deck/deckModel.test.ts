/*
 * Pins down the order of the waiting cards, the choice of the upper one, the steps round the queue
 * and the delays of the return, all on plain data without rendering.
 */
import { expect, test } from "vitest";
import { buildDeck, type DeckFace, pickShownCard, returnDelay, stepCard } from "./deckModel";

const CALL = { callState: "active-without-me", callParticipantCount: 1, callParticipants: [] } as const;
const face = (id: string, ts: number | null, unread: number, call: DeckFace["call"] = null) => ({
  id,
  ts,
  unread,
  call,
  title: id,
  preview: "",
});
/**
 * By time the order is read (9), new (5), old (1), unknown (null counts as 0). Dropping the read
 * one leaves the queue new, old, unknown, though "read" is still the newest chat.
 */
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

test("a call comes before all that is unread, however old its chat", () => {
  const { queue } = buildDeck([face("new", 5, 1), face("call", 1, 0, CALL), face("read", 9, 0)]);
  expect(queue).toEqual(["call", "new"]);
});

test.each([
  ["new", 1, "old"],
  ["new", -1, "unknown"],
  ["unknown", 1, "new"],
  ["read", 1, "new"],
  ["read", -1, "unknown"],
] as const)("from %s by %i one comes to %s", (current, direction, next) => {
  // Both ends wrap: from "unknown", (2 + 1) % 3 is 0, which is "new". "read" isn't in the queue,
  // so it enters at the first or the last card.
  expect(stepCard(deck, current, direction)).toBe(next);
});

test.each([
  ["a card that was read", deck, { id: "read", newestThen: 5 }, 350],
  ["an older chat that was opened and left", deck, { id: "old", newestThen: null }, 350],
  ["a card that was turned to, when something newer comes", deck, { id: "old", newestThen: 4 }, 10_000],
  ["not before", deck, { id: "old", newestThen: 5 }, null],
  ["nor from the newest", deck, { id: "new", newestThen: null }, null],
  ["nor when nothing else waits", allRead, { id: "a", newestThen: null }, null],
])("a deck goes back to the newest by itself: %s", (_name, deck, laid, delay) => {
  // The newest that waits here has time 5, so newestThen 4 counts as something newer and 5 does
  // not.
  expect(returnDelay(deck, laid)).toBe(delay);
});

test("with nothing unread there is nowhere to turn", () => {
  expect(stepCard(allRead, "a", 1)).toBeNull();
  // One card alone steps onto itself, (0 + 1) % 1 = 0, and that counts as no step.
  expect(stepCard(buildDeck([face("only", 1, 1)]), "only", 1)).toBeNull();
});
