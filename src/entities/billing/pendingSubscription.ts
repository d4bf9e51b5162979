import { create } from "zustand";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { asText } from "@/shared/lib/wire/fields";
import type { PersonId } from "@/shared/lib/wire/ids";
import { flag, number, type Parsed, personId, record, text, wholeListOf } from "@/shared/lib/wire/record";
import { pendingRecords } from "./pendingRecords";

/** A subscription that somebody was sent to the bank with. */
export type PendingSubscriptionPurchase = Parsed<typeof parsePending>;
const parsePending = record({
  paymentId: text("paymentId"),
  ownerId: personId("ownerId"),
  createdAt: number("createdAt"),
  purchaseKind: text("purchaseKind"),
  planName: text("planName"),
  currency: text("currency"),
  /** In hundredths of the currency. */
  currencyAmount: number("currencyAmount"),
  paymentUrl: text("paymentUrl").orNull,
  expiresAt: number("expiresAt").orNull,
  /** The terms there were before: another one is what was paid for. */
  baselineTermIds: wholeListOf(asText)("baselineTermIds"),
  /** Seen to be paid. Its term may be gone by the next look, with a change of the plan. */
  isPaid: flag("isPaid").optional,
});

type ByOwner = Readonly<Record<string, PendingSubscriptionPurchase>>;

interface PendingSubscriptionState {
  /** By person, who can wait for one only. */
  pending: ByOwner;
  /** Those that have turned out to be paid. */
  paid: ByOwner;
  add(purchase: PendingSubscriptionPurchase): void;
  markPaid(paymentId: string): void;
  dismiss(ownerId: PersonId): void;
}

const { change, read } = pendingRecords<PendingSubscriptionPurchase>({
  storageKey: "qlo.billing.pendingSubscription.v1",
  lifetimeMs: 86_400_000,
  parse: parsePending,
  keyOf: ({ ownerId }) => ownerId,
});

const without = (purchases: ByOwner, ownerId: PersonId): ByOwner => {
  const { [ownerId]: _, ...rest } = purchases;
  return rest;
};

export const usePendingSubscriptionStore = create<PendingSubscriptionState>()((set) => ({
  pending: read(),
  paid: {},
  add: (purchase) =>
    set(({ pending, paid }) => ({
      pending: change(pending, (latest) => ({ ...latest, [purchase.ownerId]: purchase })),
      paid: without(paid, purchase.ownerId),
    })),
  markPaid: (paymentId) =>
    set((state) => {
      const found = Object.values(read(state.pending)).find((purchase) => purchase.paymentId === paymentId);
      if (!found) return state;
      const { ownerId } = found;
      const paid = { ...found, isPaid: true };
      // The purchase stays stored until it is dismissed: the tab that comes back from the bank has to know it too.
      const stored = change(state.pending, (latest) => ({ ...latest, [ownerId]: paid }));
      return { pending: without(stored, ownerId), paid: { ...state.paid, [ownerId]: paid } };
    }),
  dismiss: (ownerId) =>
    set(({ pending, paid }) => ({
      pending: change(pending, (latest) => without(latest, ownerId)),
      paid: without(paid, ownerId),
    })),
}));

/** The viewer's. */
export function usePendingSubscription(): PendingSubscriptionPurchase | null {
  const viewerId = useViewerUuid();
  return usePendingSubscriptionStore(({ pending }) => (viewerId ? (pending[viewerId] ?? null) : null));
}
