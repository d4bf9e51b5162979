import { type MoneyValue, makeMoney, sumMoney } from "@/shared/lib/money/money";
import { asNumber, type WireRecord } from "@/shared/lib/wire/fields";
import { exactId, number, record, whole } from "@/shared/lib/wire/record";
import { type BalanceParts, readBalanceParts } from "./records";

const paymentId = exactId("payment_id");

function readTotal(wire: WireRecord): MoneyValue | undefined {
  const [units, scale] = [asNumber(wire.balance), asNumber(wire.fraction_scale)];
  if (units === null || scale === null || scale <= 0) return undefined;
  return makeMoney(units, asNumber(wire.balance_fractions) ?? 0, scale);
}

/** Parts that don't make up the whole are older than it, or newer. */
function readExactParts(wire: WireRecord): BalanceParts | undefined {
  const [total, parts] = [readTotal(wire), readBalanceParts(wire)];
  if (!total || !parts) return undefined;
  const sum = sumMoney([parts.subscription, parts.bonus, parts.purchased], total.scale);
  const whole = sumMoney([total], total.scale);
  return sum.units === whole.units && sum.fractions === whole.fractions ? parts : undefined;
}

function readSettlement(wire: WireRecord): { id: string; outcome: "paid" | "refunded" } | undefined {
  const id = paymentId.take(wire);
  const isRefund = wire.direction === "DEBIT" && wire.credit_kind === "REFUND";
  return id ? { id, outcome: isRefund ? "refunded" : "paid" } : undefined;
}

/** "balance_changed". */
export const parseBalanceFrame = record({
  total: whole(readTotal),
  /** Null: they have to be asked for. */
  parts: whole(readExactParts).orNull,
  /** When the entry behind the change was booked. */
  createdAt: number("created_at").orNull,
  /** The bank payment that this settles. */
  payment: whole(readSettlement).orNull,
});
