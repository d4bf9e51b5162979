/*
 * Builds the React Query keys that billing data is cached under. A prefix key matches the longer
 * keys that begin with it, so one invalidation reaches, say, every loaded month. Keep "billing-"
 * at the start of the first element: the refetch of failed queries picks them by it.
 */
import type { PurchaseRequest } from "./api";

/**
 * Three slots in either case, so a package can't collide with an amount: pack-100 gives
 * ["pack-100", null, null], and 200000 with no fractions gives [null, 200000, 0].
 */
const ofOrder = (order: PurchaseRequest) =>
  "packageId" in order
    ? ([order.packageId, null, null] as const)
    : ([null, order.amount, order.amountFractions] as const);

export const billingKeys = {
  balance: ["billing-balance"],
  upcoming: ["billing-upcoming"],
  /** Months count from 0, in local time. */
  historyMonth: (year: number, month: number) => ["billing-history", "month", year, month] as const,
  historyPrefix: ["billing-history"],
  currencies: ["billing-currencies"],
  purchaseEstimate: (order: PurchaseRequest) =>
    ["billing-purchase-estimate", order.currency, order.acquiring ?? null, ...ofOrder(order)] as const,
  payments: ["billing-payments", "list"],
  /** The newest ones, looked at while one is awaited. */
  paymentsWatch: ["billing-payments", "watch"],
  /** One that isn't among them. */
  olderPayment: (paymentId: string | null) => ["billing-payments", "older", paymentId] as const,
  paymentsPrefix: ["billing-payments"],
  subscription: (currency: string | null) => ["billing-subscription", currency] as const,
  subscriptionPrefix: ["billing-subscription"],
  packages: (currency: string | null) => ["billing-packages", currency] as const,
} as const;
