/*
 * Tells whether an awaited subscription payment is waiting, paid or expired. Until it is paid, the
 * state is asked for again on the viewer's return and on a timer; each new state is then compared
 * with the pending purchase. Once paid, an effect marks it in the store and refetches the wallet.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import { billingCache } from "@/entities/billing/cache";
import { usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import {
  type PendingSubscriptionPurchase,
  usePendingSubscriptionStore,
} from "@/entities/billing/pendingSubscription";
import type { SubscriptionOverview } from "@/entities/billing/records";
import { isSubscriptionPaid } from "@/entities/billing/subscription";
import { useOnReturn } from "@/features/bank-payment/useOnReturn";
import { isDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";

const CHECK_MS = 30_000;

export type SubscriptionPaymentOutcome = "waiting" | "paid" | "expired";

interface AwaitedPayment {
  pending: PendingSubscriptionPurchase | null;
  state: SubscriptionOverview | undefined;
  /** Asks the service for the state again. */
  refetch(): void;
}

/** Null without a payment that is awaited. An expired one may still turn out to be paid. */
export function useSubscriptionPaymentOutcome({
  pending,
  state,
  refetch,
}: AwaitedPayment): SubscriptionPaymentOutcome | null {
  const client = useQueryClient();
  const settled = usePendingPaymentsStore((store) => store.settled);
  const isPaid = pending !== null && isSubscriptionPaid(pending, state ?? null, settled);
  // Expiry is measured against the last check, not the running clock. A link that ends 10 seconds
  // after a check turns "expired" only at the next one.
  const [checkedAt, setCheckedAt] = useState(Date.now);
  const paymentId = pending?.paymentId;
  // An expired payment is still awaited, so the checks go on.
  const isAwaited = pending !== null && !isPaid;

  useEffect(() => {
    if (!isPaid || !paymentId) return;
    usePendingSubscriptionStore.getState().markPaid(paymentId);
    billingCache.refetchWallet(client);
  }, [client, isPaid, paymentId]);

  const check = () => {
    setCheckedAt(Date.now());
    refetch();
  };
  useOnReturn(check, isAwaited);
  // An effect event sees the latest refetch, so the timer needn't restart on each render. Ticks in
  // a hidden tab are skipped.
  const checkInSight = useEffectEvent(() => {
    if (isDocumentVisible()) check();
  });
  useEffect(() => {
    if (!isAwaited) return;
    const timer = setInterval(checkInSight, CHECK_MS);
    return () => clearInterval(timer);
  }, [isAwaited]);

  if (!pending) return null;
  // Comes before the expiry test, so a payment confirmed after its deadline still counts as paid.
  if (isPaid) return "paid";
  return pending.expiresAt !== null && pending.expiresAt <= checkedAt ? "expired" : "waiting";
}
