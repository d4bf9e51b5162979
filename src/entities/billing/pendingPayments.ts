import { useMemo } from "react";
import { create } from "zustand";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { PersonId } from "@/shared/lib/wire/ids";
import { number, type Parsed, personId, record, text } from "@/shared/lib/wire/record";
import { pendingRecords } from "./pendingRecords";

/** A payment for tokens that somebody was sent to the bank with. */
export type PendingBankPayment = Parsed<typeof parsePending>;
const parsePending = record({
  paymentId: text("paymentId"),
  ownerId: personId("ownerId"),
  createdAt: number("createdAt"),
  currency: text("currency"),
  /** In hundredths of the currency. */
  currencyAmount: number("currencyAmount"),
  amount: number("amount"),
  amountFractions: number("amountFractions"),
  fractionScale: number("fractionScale"),
  paymentUrl: text("paymentUrl"),
  expiresAt: number("expiresAt").orNull,
});

export type PaymentOutcome = "paid" | "refunded";

interface PendingPaymentsState {
  /** By payment. They outlive a sign-out, so they may belong to others. */
  pending: Readonly<Record<string, PendingBankPayment>>;
  /** What an event has told, until the page is reloaded. */
  settled: ReadonlyMap<string, PaymentOutcome>;
  add(payment: PendingBankPayment): void;
  /** Does nothing to the payments of others. */
  remove(paymentId: string, ownerId: PersonId | null): void;
  settle(paymentId: string, outcome: PaymentOutcome): void;
}

const { change, read } = pendingRecords<PendingBankPayment>({
  storageKey: "qlo.billing.pendingPayments.v1",
  lifetimeMs: 7 * 86_400_000,
  parse: parsePending,
  keyOf: ({ paymentId }) => paymentId,
});

export const usePendingPaymentsStore = create<PendingPaymentsState>()((set) => ({
  pending: read(),
  settled: new Map(),
  add: (payment) =>
    set(({ pending }) => ({
      pending: change(pending, (latest) => ({ ...latest, [payment.paymentId]: payment })),
    })),
  remove: (paymentId, ownerId) =>
    set(({ pending }) => ({
      pending: change(pending, (latest) => {
        const { [paymentId]: removed, ...rest } = latest;
        return removed?.ownerId === ownerId ? rest : latest;
      }),
    })),
  settle: (paymentId, outcome) =>
    set((state) => {
      // Money that went back doesn't come again.
      if (state.settled.get(paymentId) === "refunded") return state;
      return { settled: new Map(state.settled).set(paymentId, outcome) };
    }),
}));

/** Newest first. */
export function pendingPaymentsOf(
  { pending }: Pick<PendingPaymentsState, "pending">,
  ownerId: PersonId | null,
): PendingBankPayment[] {
  if (!ownerId) return [];
  return Object.values(pending)
    .filter((payment) => payment.ownerId === ownerId)
    .sort((a, b) => b.createdAt - a.createdAt);
}

/** The viewer's. */
export function usePendingPayments(): PendingBankPayment[] {
  const pending = usePendingPaymentsStore((state) => state.pending);
  const viewerId = useViewerUuid();
  return useMemo(() => pendingPaymentsOf({ pending }, viewerId), [pending, viewerId]);
}
