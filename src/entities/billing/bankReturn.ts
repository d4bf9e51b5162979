import { purchasePaymentPath, subscriptionPath, walletPath } from "@/shared/lib/routes/walletPaths";
import type { PendingBankPayment } from "./pendingPayments";
import type { PendingSubscriptionPurchase } from "./pendingSubscription";

/** What the bank says; only the service knows whether it was paid. */
export type BankOutcome = "success" | "fail";

/** Where the bank sends people back to. */
export const BILLING_RETURN_PATHS: Readonly<Record<BankOutcome, readonly string[]>> = {
  success: ["/billing/success", "/billing/purchase/success"],
  fail: ["/billing/fail", "/billing/failure", "/billing/purchase/fail"],
};

export const BANK_OUTCOME_PARAM = "bank";

export const parseBankOutcome = (value: string | null): BankOutcome | null =>
  value === "success" || value === "fail" ? value : null;

/** The page of what was being paid. */
export function billingReturnTarget({
  outcome,
  paymentIdParam,
  pending,
  subscription,
}: {
  outcome: BankOutcome;
  paymentIdParam: string | null;
  /** The viewer's, newest first. */
  pending: readonly PendingBankPayment[];
  subscription: PendingSubscriptionPurchase | null;
}): string {
  const told = paymentIdParam?.trim() ? paymentIdParam : null;
  const newest = pending[0];
  const isOfSubscription =
    told === null
      ? (newest?.createdAt ?? 0) <= (subscription?.createdAt ?? -1)
      : told === subscription?.paymentId;
  const verdict = `${BANK_OUTCOME_PARAM}=${outcome}`;
  if (isOfSubscription) return `${subscriptionPath()}?${verdict}`;
  const payment = told ?? newest?.paymentId;
  return payment ? `${purchasePaymentPath(payment)}&${verdict}` : walletPath();
}
