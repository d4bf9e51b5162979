/*
 * Shows one subscription payment that was begun at the bank, as a card with three texts and the
 * buttons that suit its state. The wording comes from paymentTexts, while the outcome and the
 * bank's own word decide colours and buttons. The panel holds no state: opening the form, checking
 * and dismissing go back to the caller as callbacks.
 */
import { RotateCw } from "lucide-react";
import type { BankOutcome } from "@/entities/billing/bankReturn";
import type { PendingSubscriptionPurchase } from "@/entities/billing/pendingSubscription";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { paymentTexts } from "./paymentTexts";
import type { SubscriptionPaymentOutcome } from "./useSubscriptionPaymentOutcome";

interface PaymentPanelProps {
  payment: PendingSubscriptionPurchase;
  outcome: SubscriptionPaymentOutcome;
  bankOutcome: BankOutcome | null;
  /**
   * While true, the check button is disabled and its icon spins, so a second check can't be asked
   * for from here.
   */
  isChecking: boolean;
  onOpenForm(): void;
  onCheck(): void;
  /**
   * Serves three buttons: done after a paid payment, order again after an expired one, and stop
   * waiting otherwise.
   */
  onDismiss(): void;
}

/** The payment that the viewer was sent to the bank with. */
export function PaymentPanel({
  payment,
  outcome,
  bankOutcome,
  isChecking,
  onOpenForm,
  onCheck,
  onDismiss,
}: PaymentPanelProps) {
  const { t } = useI18n();
  const { label, title, text } = paymentTexts(payment, outcome, bankOutcome);
  // Expiry takes away the payment form but not the check button, as an expired payment may still
  // turn out to be paid.
  const isExpired = outcome === "expired";
  // The bank's "fail" counts only while the outcome is "waiting". With "paid" and "fail" together,
  // the panel shows success.
  const isRefused = outcome === "waiting" && bankOutcome === "fail";
  return (
    <PageCard aria-live="polite" aria-label={t("Оплата подписки")}>
      <p
        className={mergeClassNames(
          "font-medium text-primary text-xs",
          outcome === "paid" && "text-success",
          isRefused && "text-warning",
          isExpired && "text-muted-foreground",
        )}
      >
        {label}
      </p>
      <p className="mt-0.5 font-semibold text-xl">{title}</p>
      <p className="mt-1 text-muted-foreground text-ui">{text}</p>
      <div className="mt-3.5 flex flex-wrap gap-2 max-md:*:h-touch max-md:*:flex-1">
        {outcome === "paid" ? (
          <Button variant="outline" onClick={onDismiss}>
            {t("Готово")}
          </Button>
        ) : (
          <>
            {isExpired && <Button onClick={onDismiss}>{t("Оформить снова")}</Button>}
            {!isExpired && payment.paymentUrl && (
              <Button onClick={onOpenForm}>{t("Открыть форму оплаты")}</Button>
            )}
            <Button variant="outline" disabled={isChecking} onClick={onCheck}>
              <RotateCw aria-hidden className={isChecking ? "animate-spin" : undefined} />
              {t("Проверить")}
            </Button>
            {!isExpired && (
              <Button variant="ghost" onClick={onDismiss}>
                {t("Не ждать")}
              </Button>
            )}
          </>
        )}
      </div>
    </PageCard>
  );
}
