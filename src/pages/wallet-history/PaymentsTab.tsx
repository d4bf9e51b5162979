/*
 * Lists the bank payments and lets the user return to a payment form or open a document. Each
 * action asks a mutation for a link and passes it to a `useBankTab` instance, whose `busyId` marks
 * the row in progress. After a payment form opens, the payment is stored as pending where possible
 * and the user is taken to its page. Failures of either action end in a toast.
 */
import { ReceiptText } from "lucide-react";
import { useNavigate } from "react-router";
import { usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import type { Payment } from "@/entities/billing/records";
import { billingErrorText, isRetryableBillingError } from "@/entities/billing/texts";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useDocumentLinkMutation, usePaymentLinkMutation } from "@/features/bank-payment/mutations";
import { pendingPaymentFromListed } from "@/features/bank-payment/pendingPayment";
import { useBankTab } from "@/features/bank-payment/useBankTab";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { purchasePath, purchasePaymentPath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ShowMoreButton } from "@/shared/ui/ShowMoreButton";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { PaymentRow } from "./PaymentRow";
import { usePaymentsListQuery } from "./usePaymentsListQuery";

/** What was paid at the bank, and what still can be. */
export function PaymentsTab() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const ownerId = useViewerUuid();
  const { list, payments, total } = usePaymentsListQuery();
  const { error, isLoading } = list;
  // Drops the promise, so this can serve as a plain callback for the retry button and in the
  // handler of a failed payment.
  const refetch = () => void list.refetch();
  const link = usePaymentLinkMutation();
  const receipt = useDocumentLinkMutation();
  // Forms and documents have separate instances, each with a `busyId` of its own.
  const form = useBankTab();
  // Hides the global `document` throughout this component; DOM access here would need
  // `window.document`.
  const document = useBankTab();
  // Rows are compared with a single id, and the form's id wins if both are set.
  const busyId = form.busyId ?? document.busyId;

  // The order matters: the form has to open before anything is stored or the page changes, so a
  // refused link leaves the user on the list with a toast.
  async function pay(payment: Payment): Promise<void> {
    try {
      const opened = await form.open(
        payment.id,
        () => link.mutateAsync(payment.id),
        ({ paymentUrl }) => paymentUrl,
        () => payment.id,
      );
      // A form that did not open without throwing ends the attempt quietly, with nothing stored
      // and no navigation.
      if (!opened) return;
      // Without a viewer id, or when no pending payment can be made from the listed one, storing
      // is skipped but the navigation below still happens.
      const pending = ownerId && pendingPaymentFromListed(payment, opened, ownerId);
      // Goes through `getState` because a hook cannot be called inside an event handler.
      if (pending) usePendingPaymentsStore.getState().add(pending);
      void navigate(purchasePaymentPath(payment.id));
    } catch (refusal) {
      appToast.error(billingErrorText(refusal));
      // The payment may have been made meanwhile, or be too old.
      refetch();
    }
  }

  // Rejections are handled inside, so the caller may discard the promise. Unlike a failed payment,
  // a failed document does not reload the list.
  const openDocument = ({ id }: Payment) =>
    document
      .open(
        id,
        () => receipt.mutateAsync(id),
        (url) => url,
      )
      .catch((refusal) => appToast.error(billingErrorText(refusal)));

  // Has to come before the check for an empty list, or the first load would claim that there are
  // no payments.
  if (isLoading) return <PaymentsSkeleton />;
  // An error replaces the content just when there are no rows; payments already loaded stay
  // visible. The retry callback is passed on for errors that count as retryable.
  if (payments.length === 0) {
    return error ? (
      <LoadErrorState
        title={billingErrorText(error)}
        onRetry={isRetryableBillingError(error) ? refetch : undefined}
      />
    ) : (
      <EmptyState
        icon={ReceiptText}
        title={t("Платежей ещё не было")}
        description={t("Купленные токены появятся здесь вместе с документами об оплате.")}
        action={
          <Button className="max-md:h-touch" onClick={() => void navigate(purchasePath())}>
            {t("Пополнить")}
          </Button>
        }
      />
    );
  }
  // The heading counts `total` from the query, not the rows rendered so far.
  return (
    <>
      <SettingsGroup
        title={t("Платежи")}
        aside={
          <span className="text-muted-foreground text-xs">{t("{{count}} платёж", { count: total })}</span>
        }
      >
        <ul className="divide-y">
          {payments.map((payment) => (
            <PaymentRow
              key={payment.id}
              payment={payment}
              isBusy={payment.id === busyId}
              onPay={() => void pay(payment)}
              onOpenDocument={() => void openDocument(payment)}
            />
          ))}
        </ul>
      </SettingsGroup>
      <ShowMoreButton list={list} variant="ghost" className="self-center max-md:h-touch" />
    </>
  );
}

/**
 * Stands in for the list with four rows; their widths are also the keys, so a repeated width would
 * clash.
 */
function PaymentsSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загружаем…")} className="divide-y rounded-2xl bg-card shadow-card">
      {["w-32", "w-28", "w-36", "w-24"].map((width) => (
        <div key={width} className="flex h-14 items-center justify-between px-5">
          <div>
            <SkeletonLine className={width} />
            <SkeletonLine size="xs" className="w-40" />
          </div>
          <SkeletonLine className="w-16" />
        </div>
      ))}
    </SkeletonRegion>
  );
}
