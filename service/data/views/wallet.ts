/*
 * Turns wallets, ledger entries, payments and plans into the JSON that answers and events carry.
 * The larger views are put together from the small ones: `walletView` spreads the balances and
 * hangs the subscription beneath them, and that one lists the current term, the waiting ones and
 * the renewal. Purchase rules live here too, so that a plan is shown together with what this
 * wallet may do with it. Money stays in the units in which it was stored, while balances and the
 * tokens of entries, payments and terms are split into whole tokens and a rest.
 */
import { type Currency, PLANS, type Plan, planOf, priceIn } from "../priceList.ts";
import type { Json } from "../records.ts";
import {
  type CurrentTerm,
  type LedgerEntry,
  type Payment,
  type PurchaseKind,
  type Term,
  TOKEN,
  totalOf,
  type Wallet,
  walletOf,
} from "../wallet.ts";
import type { World } from "../world.ts";

/**
 * Binary, 1,073,741,824 bytes: a plan of 5 gigabytes gets a ceiling of 5,368,709,120.
 */
const GIGABYTE = 1024 ** 3;

/** Whole tokens and the rest. */
export const amountView = (amount: number, name = "amount"): Json => ({
  [name]: Math.floor(amount / TOKEN),
  [`${name}_fractions`]: amount % TOKEN,
});

/** The whole and its parts, as answers and events have them. */
export const balanceView = (wallet: Wallet): Json => ({
  ...amountView(totalOf(wallet), "balance"),
  ...amountView(wallet.parts.subscription, "subscription_balance"),
  ...amountView(wallet.parts.bonus, "bonus_balance"),
  ...amountView(wallet.parts.purchased, "purchased_balance"),
  fraction_scale: TOKEN,
});

/**
 * Asking is enough to give somebody a wallet: `walletOf` stores an empty one for a person who has
 * none. Where subscriptions are a missing feature the key is left out altogether, which is not the
 * same as null.
 */
export function walletView(world: World, userId: string): Json {
  const wallet = walletOf(world, userId);
  return {
    ...balanceView(wallet),
    subscription_balance_expires_at: wallet.term?.endsAt ?? null,
    low_balance_threshold: world.people.get(userId)?.lowBalanceThreshold ?? null,
    ...(world.missingFeatures.has("subscriptions") ? {} : { subscription: subscriptionView(wallet) }),
  };
}

/**
 * `about` is spread last, so a key in it that has the name of one above would replace that one.
 */
export const entryView = ({
  about,
  amount,
  at,
  balanceAfter,
  comment,
  direction,
  id,
}: LedgerEntry): Json => ({
  id,
  direction,
  created_at: at,
  comment,
  ...amountView(amount),
  ...amountView(balanceAfter, "balance_after"),
  ...about,
});

/**
 * A payment without a refund shows 0 and null. The document goes with the status PAID, so it
 * disappears once the status becomes REFUNDED.
 */
export const paymentView = (payment: Payment): Json => ({
  payment_id: payment.id,
  status: payment.status,
  created_at: new Date(payment.createdAt).toISOString(),
  currency: payment.currency,
  currency_amount: payment.price,
  refunded_currency_amount: payment.refunded?.price ?? 0,
  refunded_at: payment.refunded ? new Date(payment.refunded.at).toISOString() : null,
  ...amountView(payment.tokens),
  payer: payment.payer,
  has_document: payment.status === "PAID",
});

const planRef = (id: string) => ({ id, name: planOf(id).name });

/**
 * With 2,500,000 fractions this gives `tokens` 2 and `tokens_fractions` 500000.
 */
const termView = ({ channel, id, planId, source, tokens }: Term): Json => ({
  id,
  plan: planRef(planId),
  source,
  channel,
  ...amountView(tokens, "tokens"),
});

const currentView = (term: CurrentTerm): Json => ({
  ...termView(term),
  starts_at: term.startsAt,
  ends_at: term.endsAt,
});

/** A term that somebody has paid for can't be left for a free one. */
export const canActivate = ({ term: current }: Wallet, term: Term) =>
  term.source !== "PAYMENT" && current?.source !== "PAYMENT";

/**
 * Each waiting term begins where the one before it ends. If the current term ends at 1000 and two
 * terms of 500 and 200 wait, with no renewal, they get 1000 to 1500 and 1500 to 1700. Without a
 * current term every expected time is null.
 */
function waitingView(wallet: Wallet): Json[] {
  let startsAt = wallet.term?.endsAt ?? null;
  return wallet.waiting.map((term) => {
    // Free terms come when the paid ones are no longer renewed, and nobody knows when that will be.
    if (wallet.autorenew && term.source !== "PAYMENT") startsAt = null;
    // The test keeps null as null; adding to it would give the bare duration as a time.
    const endsAt = startsAt && startsAt + term.durationMs;
    const view = {
      ...termView(term),
      expected_starts_at: startsAt,
      expected_ends_at: endsAt,
      paused: term.paused,
      duration_ms: term.durationMs,
      activatable: canActivate(wallet, term),
    };
    startsAt = endsAt;
    return view;
  });
}

/** What somebody's subscription is like, wherever it is told. */
export function subscriptionView(wallet: Wallet): Json {
  const { autorenew, failedRenewal, term } = wallet;
  // Without a term there is no plan, and the limits below fall to 0 and the options to an empty
  // list.
  const plan = term && planOf(term.planId);
  // Priced in the currency of the renewal, which was stored with the card. Stays null when nothing
  // will be renewed.
  const price = plan && autorenew && priceIn(plan, autorenew.currency);
  return {
    tariff: { id: "base", name: "Базовый" },
    current_subscription: term && currentView(term),
    waiting_subscriptions: waitingView(wallet),
    options: plan?.options ?? [],
    limits: {
      max_running_installations: plan?.apps ?? 0,
      storage_gigabytes: plan?.gigabytes ?? 0,
      storage_ceiling_bytes: (plan?.gigabytes ?? 0) * GIGABYTE,
    },
    renewal: plan && autorenew ? { plan: { ...planRef(plan.id), tariff_id: "base" }, price } : null,
    autorenew: {
      enabled: autorenew !== null,
      card_mask: autorenew?.card ?? null,
      currency: price?.currency ?? null,
      currency_amount: price?.currency_amount ?? null,
    },
    retry_available: failedRenewal !== null,
    next_attempt_at: failedRenewal?.nextAt ?? null,
  };
}

/** In which ways the wallet's owner can buy a plan now, or why he can't. */
export function purchaseOf(
  { term, waiting }: Wallet,
  plan: Plan,
  currency: Currency["code"],
): { kinds: PurchaseKind[]; refusal: string | null; channel: string | null } {
  const refuse = (refusal: string, channel: string | null = null) => ({ kinds: [], refusal, channel });
  // Comes before the look at the term, so even a first purchase is refused without a price in this
  // currency.
  if (!priceIn(plan, currency)) return refuse("SUBSCRIPTION_PRICE_NOT_SET");
  if (!term) return { kinds: ["START"], refusal: null, channel: null };
  // Such a term blocks every plan, and the refusal names its channel.
  if (term.channel === "APPLE" || term.channel === "GOOGLE") {
    return refuse("SUBSCRIPTION_CHANNEL_CONFLICT", term.channel);
  }
  const kinds: PurchaseKind[] = [];
  // The order of `PLANS` is the rank: from index 1, a plan at 2 is an upgrade, those at 1 and 0
  // are not. `indexOf` compares identity, so `plan` must be the very object from that list; a copy
  // would count as -1.
  if (PLANS.indexOf(plan) > PLANS.indexOf(planOf(term.planId))) kinds.push("UPGRADE");
  // Free terms that wait don't hinder a prepayment, a paid one does. Both kinds can be offered at
  // once.
  if (!waiting.some(({ source }) => source === "PAYMENT")) kinds.push("PREPAY");
  return kinds.length ? { kinds, refusal: null, channel: null } : refuse("SUBSCRIPTION_NEXT_ALREADY_PAID");
}

export const planView = (wallet: Wallet, plan: Plan, currency: string): Json => ({
  id: plan.id,
  name: plan.name,
  tokens: plan.tokens,
  term_days: plan.days,
  max_running_installations: plan.apps,
  storage_gigabytes: plan.gigabytes,
  options: plan.options,
  price: priceIn(plan, currency),
  purchase: purchaseOf(wallet, plan, currency),
});
