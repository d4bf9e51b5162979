import type { PaymentOutcome } from "@/entities/billing/pendingPayments";
import type { Payment, PaymentPage } from "@/entities/billing/records";

/** How many of the newest payments are looked at. */
export const WATCHED_PAYMENTS = 20;

export type PaymentWatchOutcome = "waiting" | "paid" | "refunded" | "expired" | "missing";

export const isPaymentSettled = (outcome: PaymentWatchOutcome) => outcome !== "waiting";

interface Facts {
  /** The newest payments. */
  page: PaymentPage | undefined;
  /** The page was read since the payment is watched. An older one may lack it. */
  isPageNew: boolean;
  /** The payment, if it is on that page or on an older one. */
  listed: Payment | undefined;
  /** The older pages lack it as well. */
  isNowhere?: boolean;
  createdAt: number | null;
  /** What an event has told. */
  settled: PaymentOutcome | undefined;
}

export function paymentWatchOutcome({
  createdAt,
  isNowhere = false,
  isPageNew,
  listed,
  page,
  settled,
}: Facts): PaymentWatchOutcome {
  if (settled === "refunded" || listed?.status === "REFUNDED") return "refunded";
  if (settled === "paid" || listed?.status === "PAID") return "paid";
  if (listed?.status === "EXPIRED") return "expired";
  if (listed || !page || !isPageNew) return "waiting";
  const { items, total } = page;
  // When there are more than that, this client couldn't read some of them.
  if (items.length < WATCHED_PAYMENTS) return total > items.length ? "waiting" : "missing";
  if (isNowhere) return "missing";
  const oldest = items.at(-1)?.createdAt ?? null;
  return createdAt !== null && oldest !== null && oldest <= createdAt ? "missing" : "waiting";
}
