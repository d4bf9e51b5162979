import { expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { readBalanceFrame, readFrameTime, readPaymentSettlement } from "./payloads";

const frame = {
  balance: 0,
  fraction_scale: 100,
  created_at: 5,
  payment_id: "P",
  direction: "DEBIT",
  credit_kind: "REFUND",
};

test("an empty balance is one, an amount without a scale is none", () => {
  expect(readBalanceFrame(frame)).toEqual({ balance: 0, balance_fractions: 0, fraction_scale: 100 });
  expect(readBalanceFrame({ ...frame, fraction_scale: 0 })).toBeNull();
  for (const read of [readBalanceFrame, readFrameTime, readPaymentSettlement]) fuzzRecord(frame, read);
});

test.each([
  [{}, "refunded"],
  [{ direction: "CREDIT" }, "paid"],
  [{ credit_kind: undefined }, "paid"],
  [{ payment_id: "" }, undefined],
])("only money that goes back to the bank is a refund: %o", (change, kind) => {
  expect(readPaymentSettlement({ ...frame, ...change })?.kind).toBe(kind);
});
