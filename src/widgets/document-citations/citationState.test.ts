import { expect, test } from "vitest";
import { citationState } from "./citationState";

const KNOWN = { isKnown: true, hasAnchor: true, storedFingerprint: "a" };

test.each([
  ["until the documents of the chat are known", { isKnown: undefined }, "loading"],
  ["when they couldn't be loaded", { isKnown: null }, "no-anchor"],
  ["of a document that nobody has any more", { isKnown: false }, "deleted"],
  ["without a block", { hasAnchor: false }, "no-anchor"],
  ["until its document is there", { currentFingerprint: undefined }, "loading"],
  ["whose block was deleted", { currentFingerprint: null }, "block-missing"],
  ["that reads as it did", { currentFingerprint: "a" }, "match"],
  ["whose block was changed", { currentFingerprint: "b" }, "stale"],
])("a quote %s", (_, facts, state) => {
  expect(citationState({ currentFingerprint: undefined, ...KNOWN, ...facts })).toBe(state);
});
