/*
 * Creates a payment for the order, opens the bank page for it, and notes it as pending. The
 * returned pay expects the estimate the buyer saw, and the bank page is opened just for a payment
 * whose price matches it.
 */
import { useEffect, useRef } from "react";
import type { PurchaseRequest } from "@/entities/billing/api";
import { usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import type { PurchaseEstimate } from "@/entities/billing/records";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { isPriceAsShown } from "@/features/bank-payment/isPriceAsShown";
import { usePurchaseMutation } from "@/features/bank-payment/mutations";
import { pendingPaymentFromPurchase } from "@/features/bank-payment/pendingPayment";
import { useBankTab } from "@/features/bank-payment/useBankTab";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";

/** Sends the buyer to the bank. */
export function usePurchase(order: PurchaseRequest | null, onCreated: (paymentId: string) => void) {
  const viewerId = useViewerUuid();
  const { mutateAsync: create } = usePurchaseMutation();
  const { busyId, open } = useBankTab();
  // The error is about this order, and goes with it.
  const [error, setError] = useKeyedState<unknown>(JSON.stringify(order), null);
  // Set in the effect and not just as a starting value, because React's strict mode runs the
  // cleanup and the effect once more on mount.
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  async function pay(estimate: PurchaseEstimate): Promise<void> {
    if (!order) return;
    setError(null);
    try {
      const purchase = await open(
        "purchase",
        () => create(order),
        (created) => (isPriceAsShown(created, estimate) ? created.paymentUrl : null),
        ({ paymentId }) => paymentId,
      );
      // No result means no pending record and no call back.
      if (!purchase) return;
      // Stored before onCreated, since that call brings up the status view, which looks the
      // payment up in this store. It is stored even if the buyer has left the form.
      if (viewerId) usePendingPaymentsStore.getState().add(pendingPaymentFromPurchase(purchase, viewerId));
      // Whoever has gone on meanwhile isn't called back.
      if (isHere.current) onCreated(purchase.paymentId);
    } catch (failure) {
      setError(failure);
    }
  }
  return { pay, isPaying: busyId !== null, error };
}
