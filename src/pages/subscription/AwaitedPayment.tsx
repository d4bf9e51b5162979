import type { BankOutcome } from "@/entities/billing/bankReturn";
import { usePendingSubscription, usePendingSubscriptionStore } from "@/entities/billing/pendingSubscription";
import type { SubscriptionOverview } from "@/entities/billing/records";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { openTabAhead, showInTab } from "@/features/bank-payment/bankTab";
import { usePaymentWatch } from "@/features/bank-payment/usePaymentWatch";
import { PaymentPanel } from "./PaymentPanel";
import { useSubscriptionPaymentOutcome } from "./useSubscriptionPaymentOutcome";

interface AwaitedPaymentProps {
  overview: SubscriptionOverview;
  /** What the bank has told on the way back. */
  bankOutcome: BankOutcome | null;
  isChecking: boolean;
  onCheck(): void;
  onFormOpened(): void;
}

/** The payment that is awaited, or the one that has just come. */
export function AwaitedPayment({
  overview,
  bankOutcome,
  isChecking,
  onCheck,
  onFormOpened,
}: AwaitedPaymentProps) {
  const viewerId = useViewerUuid();
  const pending = usePendingSubscription();
  const paid = usePendingSubscriptionStore((state) => (viewerId ? state.paid[viewerId] : undefined));
  const outcome = useSubscriptionPaymentOutcome({ pending, state: overview, refetch: onCheck });
  // A refusal proves nothing while the service may still hear of the money.
  const isRefused = bankOutcome === "fail";
  const { isUnpaid } = usePaymentWatch({
    paymentId: (isRefused && pending?.paymentId) || null,
    createdAt: pending?.createdAt ?? null,
  });

  const payment = pending ?? paid;
  if (!payment) return null;
  return (
    <PaymentPanel
      payment={payment}
      outcome={outcome ?? "paid"}
      bankOutcome={isRefused && !isUnpaid ? null : bankOutcome}
      isChecking={isChecking}
      onOpenForm={() => {
        showInTab(payment.paymentUrl, openTabAhead(), payment.paymentId);
        onFormOpened();
      }}
      onCheck={onCheck}
      onDismiss={() => usePendingSubscriptionStore.getState().dismiss(payment.ownerId)}
    />
  );
}
