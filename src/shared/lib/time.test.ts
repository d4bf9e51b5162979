import { expect, test } from "vitest";
import { normalizeTimestampToMs, parseServerTime, toEpochMs, toTimestampMs } from "./time";

const SECONDS = 1_760_000_000;
const MS = SECONDS * 1000;

test.each([
  [toEpochMs, SECONDS, MS],
  [toEpochMs, 1e12, 1e15],
  [toEpochMs, -5, null],
  [toEpochMs, "1760000000", null],
  [parseServerTime, "1760000000", MS],
  [parseServerTime, "2025-10-09T08:53:20.000Z", MS],
  [parseServerTime, "завтра", null],
  [toTimestampMs, 1e12, 1e12],
  [toTimestampMs, "   ", null],
  [normalizeTimestampToMs, MS * 1000, MS],
  [normalizeTimestampToMs, SECONDS, MS],
  [normalizeTimestampToMs, " 1760000000 ", MS],
  [normalizeTimestampToMs, {}, null],
  [normalizeTimestampToMs, 1e20, null],
] as const)("%o reads %o as %o", (read, value, ms) => {
  expect(read(value)).toBe(ms);
});
