import type { PendingBankPayment } from "@/entities/billing/pendingPayments";
import type { CreatedPurchase, Payment, PaymentLink } from "@/entities/billing/records";
import type { MoneyValue } from "@/shared/lib/money/money";
import type { PersonId } from "@/shared/lib/wire/ids";

const amountOf = ({ units, fractions, scale }: MoneyValue) => ({
  amount: units,
  amountFractions: fractions,
  fractionScale: scale,
});

export const pendingPaymentFromPurchase = (
  { amount, paymentUrl, ...purchase }: CreatedPurchase,
  ownerId: PersonId,
  now = Date.now(),
): PendingBankPayment => ({
  ...purchase,
  ...amountOf(amount),
  ownerId,
  createdAt: now,
  paymentUrl: paymentUrl ?? "",
});

/** For one that is paid later. Null when its sums can't be read. */
export function pendingPaymentFromListed(
  { amount, createdAt, currency, currencyAmount, id }: Payment,
  { expiresAt, paymentUrl }: PaymentLink,
  ownerId: PersonId,
): PendingBankPayment | null {
  if (!amount || currencyAmount === null) return null;
  return {
    paymentId: id,
    ownerId,
    createdAt: createdAt ?? Date.now(),
    currency,
    currencyAmount,
    ...amountOf(amount),
    paymentUrl: paymentUrl ?? "",
    expiresAt,
  };
}
