/*
 * Shows one payment with its token amount, status, price and at most one action. The status
 * decides which details appear, whether the price is muted, and whether the last slot offers the
 * payment form or the document. The row starts no request itself: it calls back to its parent,
 * which reports progress through `isBusy`.
 */
import { ExternalLink, FileText, LoaderCircle } from "lucide-react";
import { amountText } from "@/entities/billing/amountText";
import type { Payment } from "@/entities/billing/records";
import { formatPaymentDateTime } from "@/entities/billing/subscriptionTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import { Badge } from "@/shared/ui/Badge";
import { Facts } from "@/shared/ui/Facts";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

const MUTED = "bg-muted text-muted-foreground";
/**
 * Keyed by plain strings, so a status that is not listed can still be looked up; the badge has a
 * fallback for it. The labels are translation keys.
 */
const STATUSES: ReadonlyMap<string, { label: string; tone: string }> = new Map([
  ["CREATED", { label: "Ждёт оплаты", tone: "bg-warning-soft text-warning" }],
  ["PAID", { label: "Оплачен", tone: "bg-success-soft text-success" }],
  ["REFUNDED", { label: "Возвращён", tone: MUTED }],
  ["EXPIRED", { label: "Истёк", tone: MUTED }],
]);

interface PaymentRowProps {
  payment: Payment;
  /** The payment's page at the bank, or its document, is on the way. */
  isBusy: boolean;
  /**
   * Offered while the status is `CREATED`.
   */
  onPay(): void;
  /**
   * Offered for a `PAID` payment that has a document.
   */
  onOpenDocument(): void;
}

export function PaymentRow({ payment, isBusy, onPay, onOpenDocument }: PaymentRowProps) {
  const { t } = useI18n();
  const { amount, createdAt, currency, currencyAmount, hasDocument, payer, status } = payment;
  // The strict comparison turns just a null sum into a dash; a sum of 0 is still formatted as a
  // price.
  const priceOf = (sum: number | null) => (sum === null ? "—" : formatMinorCurrency(sum, currency));
  // Needs a refunded sum as well as the status. A `REFUNDED` payment whose sum is null or 0 keeps
  // the creation time and the payer in its details instead of showing a refund.
  const isRefund = status === "REFUNDED" && Boolean(payment.refundedCurrencyAmount);
  // Looks at the status alone, so the price of a refunded payment is muted even when its refunded
  // sum is unknown.
  const isOver = status === "REFUNDED" || status === "EXPIRED";
  // Being busy comes before the status in the last slot, so the spinner takes the place of the
  // button and the action cannot be pressed again on that row meanwhile. The slot has a fixed size
  // and is rendered even when empty, as for an expired payment, which keeps the prices of the rows
  // aligned.
  return (
    <li className="flex min-h-14 items-center gap-3 py-2 pr-3 pl-5 max-md:pr-1 max-md:pl-4">
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2 font-medium text-sm">
          {t("{{tokens}} токенов", { tokens: amountText(amount) })}
          {status && <PaymentStatusBadge status={status} />}
        </span>
        {isRefund ? (
          <Facts>
            {t("Возврат {{amount}}", { amount: priceOf(payment.refundedCurrencyAmount) })}
            {formatPaymentDateTime(payment.refundedAt)}
          </Facts>
        ) : (
          <Facts>
            {formatPaymentDateTime(createdAt)}
            {payer}
          </Facts>
        )}
      </span>
      <span
        className={mergeClassNames(
          "whitespace-nowrap text-sm",
          isOver ? "text-muted-foreground" : "font-medium",
        )}
      >
        {priceOf(currencyAmount)}
      </span>
      <span className="flex size-8 items-center justify-center text-muted-foreground max-md:size-touch">
        {isBusy ? (
          <LoaderCircle role="img" aria-label={t("Загружаем…")} className="size-4 animate-spin" />
        ) : status === "CREATED" ? (
          <TooltipIconButton
            tooltip={t("Открыть форму оплаты")}
            className="text-muted-foreground max-md:size-touch"
            onClick={onPay}
          >
            <ExternalLink />
          </TooltipIconButton>
        ) : (
          status === "PAID" &&
          hasDocument && (
            <TooltipIconButton
              tooltip={t("Документ об оплате")}
              className="text-muted-foreground max-md:size-touch"
              onClick={onOpenDocument}
            >
              <FileText />
            </TooltipIconButton>
          )
        )}
      </span>
    </li>
  );
}

function PaymentStatusBadge({ status }: { status: string }) {
  const { t } = useI18n();
  // An unlisted status appears as its raw, untranslated string in the muted tone: "FAILED" would
  // give a grey badge reading "FAILED".
  const known = STATUSES.get(status);
  return <Badge className={known?.tone ?? MUTED}>{known ? t(known.label) : status}</Badge>;
}
