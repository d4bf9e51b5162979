import { isMoneyZero } from "@/shared/lib/money/money";
import { isStoreChannel } from "./acquirings";
import { type PaymentOutcome, usePendingPaymentsStore } from "./pendingPayments";
import { type PendingSubscriptionPurchase, usePendingSubscription } from "./pendingSubscription";
import { useBillingBalanceQuery } from "./queries";
import type { BalanceParts, SubscriptionState, SubscriptionTerm, WaitingTerm } from "./records";

/** What a subscription wants of its owner. */
export type SubscriptionAttention =
  { kind: "none" } | { kind: "retry" | "ending" | "tokensOut"; term: SubscriptionTerm };

const ENDING_MS = 3 * 86_400_000;
const DAY_MS = 86_400_000;

type Terms = Pick<SubscriptionState, "term" | "waiting">;

/** The running one first. */
const termsOf = ({ term, waiting }: Terms) => (term ? [term, ...waiting] : waiting);

export const subscriptionTermIds = (state: Terms | null): string[] =>
  state ? termsOf(state).map(({ id }) => id) : [];

/** Any new term is no proof: it may be a gift or come from a promo code. */
export function isSubscriptionPaid(
  { baselineTermIds, isPaid, paymentId, planName }: PendingSubscriptionPurchase,
  state: Terms | null,
  settled: ReadonlyMap<string, PaymentOutcome>,
): boolean {
  if (isPaid || settled.get(paymentId) === "paid") return true;
  return termsOf(state ?? { term: null, waiting: [] }).some(
    ({ id, plan, source }) => source === "PAYMENT" && plan.name === planName && !baselineTermIds.includes(id),
  );
}

/** At least one, however short it is; null when nobody knows how long. */
export const waitingTermDays = ({ durationMs }: Pick<WaitingTerm, "durationMs">) =>
  durationMs && durationMs > 0 ? Math.max(1, Math.round(durationMs / DAY_MS)) : null;

/** A term bought in an app store, which also renews it. */
const isStoreTerm = (term: SubscriptionTerm | null) => term !== null && isStoreChannel(term.channel);

const willNotRenew = ({ autorenew, waiting }: SubscriptionState, term: SubscriptionTerm) =>
  !isStoreTerm(term) && autorenew?.isOn === false && waiting.length === 0;

export function subscriptionAttention({
  state,
  parts,
  isPaymentPending,
  now,
}: {
  state: SubscriptionState | null;
  parts: BalanceParts | null;
  isPaymentPending: boolean;
  now: number;
}): SubscriptionAttention | null {
  if (!state || isPaymentPending) return null;
  const { term } = state;
  if (!term) return { kind: "none" };
  if (state.canRetryRenewal) return { kind: "retry", term };
  if (willNotRenew(state, term) && term.endsAt - now <= ENDING_MS) return { kind: "ending", term };
  if (parts && term.tokens > 0 && isMoneyZero(parts.subscription)) return { kind: "tokensOut", term };
  return null;
}

export const isAttentionWarning = ({ kind }: SubscriptionAttention) => kind === "retry" || kind === "ending";

/** Whoever hides a notice hides it for this term and this reason. */
export const attentionKey = (attention: SubscriptionAttention) =>
  attention.kind === "none" ? "none" : `${attention.kind}:${attention.term.id}`;

export function useSubscriptionContract() {
  const { data: balance } = useBillingBalanceQuery();
  const pending = usePendingSubscription();
  const settled = usePendingPaymentsStore((state) => state.settled);
  // Only its page forgets a payment: elsewhere it ends with the term that has come.
  const isPaymentPending =
    pending !== null && !isSubscriptionPaid(pending, balance?.subscription ?? null, settled);
  return {
    /** There are subscriptions for the viewer, whether or not he has one. */
    hasContract: balance?.subscription !== undefined,
    state: balance?.subscription ?? null,
    isPaymentPending,
  };
}

export function useSubscriptionAttention() {
  const { data: balance } = useBillingBalanceQuery();
  const { hasContract, isPaymentPending, state } = useSubscriptionContract();
  const parts = balance?.parts ?? null;
  return {
    hasContract,
    term: state?.term ?? null,
    attention: subscriptionAttention({ state, parts, isPaymentPending, now: Date.now() }),
  };
}
