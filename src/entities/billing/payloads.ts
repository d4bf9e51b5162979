import { asNumber, asRecord, asText } from "@/shared/lib/wire/fields";

// All three read "balance_changed".

export function readBalanceFrame(
  payload: unknown,
): { balance: number; balance_fractions: number; fraction_scale: number } | null {
  const wire = asRecord(payload);
  const balance = asNumber(wire?.balance);
  const scale = asNumber(wire?.fraction_scale) ?? 0;
  if (balance === null || scale <= 0) return null;
  return { balance, balance_fractions: asNumber(wire?.balance_fractions) ?? 0, fraction_scale: scale };
}

export const readFrameTime = (payload: unknown): number | null => asNumber(asRecord(payload)?.created_at);

/** Null unless it was a bank payment that changed the balance. */
export function readPaymentSettlement(
  payload: unknown,
): { paymentId: string; kind: "paid" | "refunded" } | null {
  const wire = asRecord(payload);
  const paymentId = asText(wire?.payment_id);
  if (!wire || !paymentId) return null;
  const isRefund = wire.direction === "DEBIT" && wire.credit_kind === "REFUND";
  return { paymentId, kind: isRefund ? "refunded" : "paid" };
}
