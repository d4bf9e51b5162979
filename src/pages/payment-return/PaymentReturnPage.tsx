import { Navigate, useLocation } from "react-router";
import { type BankOutcome, BILLING_RETURN_PATHS, billingReturnTarget } from "@/entities/billing/bankReturn";
import { usePendingPayments } from "@/entities/billing/pendingPayments";
import { usePendingSubscription } from "@/entities/billing/pendingSubscription";
import { readTabPayment } from "@/features/bank-payment/bankTab";
import { PAYMENT_PARAM, walletPath } from "@/shared/lib/routes/walletPaths";

/** Leads on to what was being paid. */
export default function PaymentReturnPage() {
  const { pathname, search } = useLocation();
  const pending = usePendingPayments();
  const subscription = usePendingSubscription();
  const outcome = outcomeOf(pathname);
  const paymentIdParam = new URLSearchParams(search).get(PAYMENT_PARAM) || readTabPayment();
  const target = outcome && billingReturnTarget({ outcome, paymentIdParam, pending, subscription });
  return <Navigate replace to={target ?? walletPath()} />;
}

function outcomeOf(path: string): BankOutcome | undefined {
  const outcomes = Object.keys(BILLING_RETURN_PATHS) as BankOutcome[];
  return outcomes.find((outcome) => BILLING_RETURN_PATHS[outcome].includes(path.replace(/\/$/, "")));
}
