/*
 * Lists the bank payments still being waited for, one row each, and takes a row away once its
 * payment is decided. Each row watches its own payment; when the outcome is no longer "waiting",
 * an effect tells the viewer and removes the payment from the shared store that the list is read
 * from. From a row one can go to the payment's page, open the bank's form in a tab, or hide the
 * waiting.
 */
import { ExternalLink, LoaderCircle, X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import {
  type PendingBankPayment,
  usePendingPayments,
  usePendingPaymentsStore,
} from "@/entities/billing/pendingPayments";
import { formatPaymentDateTime } from "@/entities/billing/subscriptionTexts";
import { billingErrorText, isPaymentGoneError } from "@/entities/billing/texts";
import { usePaymentLinkMutation } from "@/features/bank-payment/mutations";
import type { PaymentWatchOutcome } from "@/features/bank-payment/paymentOutcome";
import { useBankTab } from "@/features/bank-payment/useBankTab";
import { usePaymentWatch } from "@/features/bank-payment/usePaymentWatch";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency, formatMoney } from "@/shared/lib/money/formatMoney";
import { makeMoney } from "@/shared/lib/money/money";
import { purchasePaymentPath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";
import { Facts } from "@/shared/ui/Facts";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** The viewer's payments that the bank hasn't confirmed yet. */
export const PendingPaymentsList = () =>
  usePendingPayments().map((payment) => <PendingPayment key={payment.paymentId} payment={payment} />);

function PendingPayment({ payment }: { payment: PendingBankPayment }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { paymentId, ownerId, createdAt, currency, currencyAmount } = payment;
  const price = formatMinorCurrency(currencyAmount, currency);
  // The token amount is put together from its whole part, its fractions and their scale, and is
  // used both in the row and in the success message.
  const tokens = formatMoney(makeMoney(payment.amount, payment.amountFractions, payment.fractionScale));
  const { outcome, check } = usePaymentWatch({ paymentId, createdAt });
  const link = usePaymentLinkMutation();
  const { busyId, open } = useBankTab();
  // Reads the store at the moment of the call, so it adds no subscription to the row. It serves
  // both the settled payment and the button that hides the row; hiding only drops the local entry
  // and sends no cancellation from here.
  const forget = () => usePendingPaymentsStore.getState().remove(paymentId, ownerId);

  // As an effect event it sees the latest texts and price without being a dependency, so a change
  // of language doesn't run the effect again.
  const settle = useEffectEvent((outcome: PaymentWatchOutcome) => {
    // Told already: React runs effects twice while one develops.
    if (!(paymentId in usePendingPaymentsStore.getState().pending)) return;
    // Three outcomes have a message of their own. Whatever else ends the waiting passes through
    // without a toast, and the payment is forgotten all the same.
    if (outcome === "paid") {
      appToast.success(t("Оплата прошла: зачислено {{tokens}} токенов", { tokens }));
    } else if (outcome === "expired") {
      appToast.info(t("Срок оплаты платежа на {{price}} истёк", { price }));
    } else if (outcome === "refunded") {
      appToast.info(t("Платёж на {{price}} возвращён", { price }));
    }
    // This removal is what the check at the top relies on: a second run no longer finds the
    // payment and says nothing.
    forget();
  });
  useEffect(() => {
    if (outcome !== "waiting") settle(outcome);
  }, [outcome]);

  // The link is requested on each click and not kept from an earlier one. The payment's id also
  // marks the tab as busy, which disables the button until busyId is null again.
  const openForm = () =>
    open(
      paymentId,
      () => link.mutateAsync(paymentId),
      ({ paymentUrl }) => paymentUrl,
      () => paymentId,
    ).catch((error) => {
      appToast.error(billingErrorText(error));
      // The bank form can't be opened for a payment that is gone, so the watch is asked to check
      // again; a final outcome then goes through settle like any other.
      if (isPaymentGoneError(error)) check();
    });

  // Hides the row as soon as the outcome is known, before the effect has removed the payment from
  // the store. It has to stay below the hooks, which must run on each render.
  if (outcome !== "waiting") return null;
  return (
    <div className="flex min-h-14 items-center gap-3 rounded-2xl bg-card py-2 pr-3 pl-5 shadow-card max-md:pr-1 max-md:pl-4">
      <LoaderCircle aria-hidden className="size-5 shrink-0 animate-spin text-primary" />
      <button
        type="button"
        className="min-w-0 flex-1 rounded-md text-start outline-none focus-visible:focus-ring"
        onClick={() => void navigate(purchasePaymentPath(paymentId))}
      >
        <span className="block font-medium text-sm">{t("Ждём оплату {{price}}", { price })}</span>
        <Facts>
          {t("{{tokens}} токенов", { tokens })}
          {t("создан {{when}}", { when: formatPaymentDateTime(createdAt) })}
        </Facts>
      </button>
      <span className="flex">
        <TooltipIconButton
          tooltip={t("Открыть форму оплаты")}
          className="text-muted-foreground max-md:size-touch"
          disabled={busyId !== null}
          onClick={() => void openForm()}
        >
          {busyId === null ? <ExternalLink /> : <LoaderCircle className="animate-spin" />}
        </TooltipIconButton>
        <TooltipIconButton
          tooltip={t("Скрыть ожидание")}
          className="text-muted-foreground max-md:size-touch"
          onClick={forget}
        >
          <X />
        </TooltipIconButton>
      </span>
    </div>
  );
}
