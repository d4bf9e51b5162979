/*
 * Checks how a balance event is parsed: a frame whose parts add up is read in full, then copies
 * with one field changed show what is dropped and what is kept.
 */
import { expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { parseBalanceFrame } from "./payloads";

/**
 * The parts need a carry to match the total: 0 + 1.75 + 1.50 has 125 hundredths, which is one more
 * whole token and 25 left, so 3.25.
 */
const frame = {
  balance: 3,
  balance_fractions: 25,
  fraction_scale: 100,
  subscription_balance: 0,
  bonus_balance: 1,
  bonus_balance_fractions: 75,
  purchased_balance: 1,
  purchased_balance_fractions: 50,
  subscription_expires_at: 1_800_000_000_000,
  created_at: 5,
  payment_id: "P",
  direction: "DEBIT",
  credit_kind: "REFUND",
};

test("the parts of a balance count when they make up the whole, exactly", () => {
  expect(parseBalanceFrame(frame)).toEqual({
    total: { units: 3, fractions: 25, scale: 100 },
    parts: {
      subscription: { units: 0, fractions: 0, scale: 100 },
      bonus: { units: 1, fractions: 75, scale: 100 },
      purchased: { units: 1, fractions: 50, scale: 100 },
      expiresAt: 1_800_000_000_000,
    },
    createdAt: 5,
    payment: { id: "P", outcome: "refunded" },
  });
  // `toBeNull` also proves that the frame itself was read: for a refused frame `?.parts` would be
  // undefined, and the check would fail.
  expect(parseBalanceFrame({ ...frame, balance_fractions: 26 })?.parts).toBeNull();
  expect(parseBalanceFrame({ ...frame, bonus_balance: undefined })?.parts).toBeNull();
  expect(parseBalanceFrame({ ...frame, fraction_scale: 0 })).toBeNull();
  fuzzRecord(frame, parseBalanceFrame);
});

test.each([
  [{}, "refunded"],
  [{ direction: "CREDIT" }, "paid"],
  [{ credit_kind: undefined }, "paid"],
  [{ payment_id: "" }, undefined],
])("only money that goes back to the bank is a refund: %o", (change, outcome) => {
  expect(parseBalanceFrame({ ...frame, ...change })?.payment?.outcome).toBe(outcome);
});
