/*
 * Follows one payment by its id and shows it on a PaymentCard. The card draws on three sources:
 * the pending record in the store, what usePaymentWatch reports, and the outcome the bank sent
 * back. Once the watch counts as settled, the pending record is removed, while a local copy goes
 * on feeding the card. The card's buttons open the bank form or the document, ask for another
 * check, or call back to the parent.
 */
import { useEffect, useState } from "react";
import type { BankOutcome } from "@/entities/billing/bankReturn";
import { usePendingPayments, usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import { billingErrorText, isPaymentGoneError } from "@/entities/billing/texts";
import { useDocumentLinkMutation, usePaymentLinkMutation } from "@/features/bank-payment/mutations";
import { isPaymentSettled } from "@/features/bank-payment/paymentOutcome";
import { useBankTab } from "@/features/bank-payment/useBankTab";
import { usePaymentWatch } from "@/features/bank-payment/usePaymentWatch";
import { makeMoney } from "@/shared/lib/money/money";
import { appToast } from "@/shared/lib/toast";
import { PaymentCard } from "./PaymentCard";

interface PaymentStatusProps {
  paymentId: string;
  /** What the bank has told on the way back. */
  bankOutcome: BankOutcome | null;
  onFormOpened(): void;
  onDone(): void;
  onRetry(): void;
}

/** Follows one payment until it is settled. */
export function PaymentStatus({ paymentId, bankOutcome, onFormOpened, onDone, onRetry }: PaymentStatusProps) {
  const pending = usePendingPayments().find((payment) => payment.paymentId === paymentId);
  // A settled payment is no longer pending, but its sums stay on screen.
  const [known, setKnown] = useState(pending);
  // Setting state during render makes React render again at once, and the comparison ends that
  // loop. When pending turns undefined the copy is left alone, so it outlives the removal below.
  if (pending && pending !== known) setKnown(pending);

  const watch = usePaymentWatch({ paymentId, createdAt: known?.createdAt ?? null });
  const { listed, outcome } = watch;
  const isSettled = isPaymentSettled(outcome);
  const ownerId = pending?.ownerId;
  useEffect(() => {
    // The removal leaves pending, and with it ownerId, undefined; the effect then runs once more
    // and does nothing.
    if (isSettled && ownerId) usePendingPaymentsStore.getState().remove(paymentId, ownerId);
  }, [isSettled, ownerId, paymentId]);

  const link = usePaymentLinkMutation();
  const receipt = useDocumentLinkMutation();
  const { busyId, open } = useBankTab();
  const tellFailure = (error: unknown) => {
    appToast.error(billingErrorText(error));
    // When the payment is gone, what is on screen is out of date, so the watch looks again.
    if (isPaymentGoneError(error)) watch.check();
  };
  // The failure handler is the second argument of then, so it hears of a failed open but not of an
  // error thrown by onFormOpened. A falsy result calls nothing back.
  const openForm = () =>
    open(
      "form",
      () => link.mutateAsync(paymentId),
      ({ paymentUrl }) => paymentUrl,
      () => paymentId,
    ).then((opened) => opened && onFormOpened(), tellFailure);
  const openDocument = () =>
    open(
      "document",
      () => receipt.mutateAsync(paymentId),
      (url) => url,
    ).catch(tellFailure);

  return (
    <PaymentCard
      outcome={outcome}
      isSought={!known && !listed && bankOutcome !== "success"}
      // A refusal proves nothing while the service may still hear of the money.
      bankOutcome={bankOutcome === "fail" && !watch.isUnpaid ? null : bankOutcome}
      price={known ?? listed ?? null}
      amount={
        known ? makeMoney(known.amount, known.amountFractions, known.fractionScale) : (listed?.amount ?? null)
      }
      expiresAt={link.data?.expiresAt ?? known?.expiresAt ?? null}
      payer={listed?.payer ?? null}
      hasDocument={listed?.hasDocument === true}
      isChecking={watch.isChecking}
      isOpeningForm={busyId === "form"}
      isOpeningDocument={busyId === "document"}
      onOpenForm={() => void openForm()}
      onOpenDocument={() => void openDocument()}
      onCheck={watch.check}
      onDone={onDone}
      onRetry={onRetry}
    />
  );
}
