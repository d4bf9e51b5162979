import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { getSubscription } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import { usePendingSubscription, usePendingSubscriptionStore } from "@/entities/billing/pendingSubscription";
import { useSubscriptionCheckout } from "@/entities/billing/queries";
import type { PurchaseKind, SubscriptionOverview, SubscriptionPlan } from "@/entities/billing/records";
import { isSubscriptionPaid, subscriptionTermIds } from "@/entities/billing/subscription";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { isPriceAsShown } from "@/features/bank-payment/isPriceAsShown";
import { useBankTab } from "@/features/bank-payment/useBankTab";

interface SubscriptionOrder {
  plan: SubscriptionPlan;
  kind: PurchaseKind;
  autorenew: boolean;
  acquiring?: string;
}

/** Sends the buyer of a term to the bank. */
export function useSubscriptionPurchase(overview: SubscriptionOverview, onDone: () => void) {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId() ?? "";
  const viewerId = useViewerUuid();
  const pending = usePendingSubscription();
  const { mutateAsync: checkOut } = useSubscriptionCheckout();
  const { busyId, open } = useBankTab();
  const [error, setError] = useState<unknown>(null);

  /** What was paid for before may just have come: nobody shall pay for it again. */
  async function hasArrived(currency: string): Promise<boolean> {
    if (!pending) return false;
    const latest = await getSubscription(teamId, currency);
    client.setQueryData(billingCache.keys.subscription(currency), latest);
    return isSubscriptionPaid(pending, latest, usePendingPaymentsStore.getState().settled);
  }

  async function pay({ plan, kind, autorenew, acquiring }: SubscriptionOrder): Promise<void> {
    const { price } = plan;
    if (!price) return;
    const { currency } = price;
    setError(null);
    try {
      const answer = await open(
        "checkout",
        async () => {
          if (await hasArrived(currency)) return "arrived";
          return checkOut({ kind, checkout: { planId: plan.id, currency, autorenew, acquiring } });
        },
        (created) => (created !== "arrived" && isPriceAsShown(created, price) ? created.paymentUrl : null),
        (created) => (created === "arrived" ? undefined : created.paymentId),
      );
      if (!answer) return;
      if (answer !== "arrived" && viewerId) {
        const { plan: bought, ...payment } = answer;
        usePendingSubscriptionStore.getState().add({
          ...payment,
          ownerId: viewerId,
          createdAt: Date.now(),
          planName: bought?.name || plan.name,
          baselineTermIds: subscriptionTermIds(overview),
        });
      }
      onDone();
    } catch (failure) {
      setError(failure);
    }
  }
  return { pay, isPaying: busyId !== null, error, forgetError: () => setError(null) };
}
