/*
 * Shows a person's subscription, starts payments for plans, retries a failed renewal and activates
 * waiting terms. All of it works on his wallet, which holds the current term, the waiting ones and
 * the state of autorenewal. Ordering gives no term by itself: it creates a payment and answers
 * with what is needed to open its form. Retrying and activating change the wallet at once.
 */
import { createPayment, openForm } from "../data/changes/payments.ts";
import { activateTerm, chargeCard } from "../data/changes/subscription.ts";
import { tellSubscription } from "../data/changes/wallet.ts";
import { PLANS, priceIn, RENEWING_ACQUIRING } from "../data/priceList.ts";
import { balanceView, canActivate, planView, purchaseOf, subscriptionView } from "../data/views/wallet.ts";
import { type PurchaseKind, TOKEN, type Wallet, walletOf } from "../data/wallet.ts";
import type { World } from "../data/world.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { refuseHaste } from "./haste.ts";
import { currencyOf } from "./payments.ts";

function overview({ world, userId, query }: Call): unknown {
  const wallet = walletOf(world, userId);
  // The currency asked for comes first, then the person's own, then roubles. It sets the prices of
  // the plans and whether autorenewal is offered.
  const currency = query.get("currency") ?? world.people.get(userId)?.currency ?? "RUB";
  return {
    ...subscriptionView(wallet),
    plans: PLANS.map((plan) => planView(wallet, plan, currency)),
    autorenew_supported: currency === "RUB",
    ...balanceView(wallet),
    subscription_balance_expires_at: wallet.term?.endsAt ?? null,
  };
}

/** Why a plan can't be bought in this way. */
function refusalOf({ term }: Wallet, kind: PurchaseKind, refusal: string | null): string {
  // The order matters: a reason found by purchaseOf is the most exact and wins. Without a term, a
  // next period or an upgrade has nothing to build on. What is left depends on the kind that was
  // asked for.
  if (refusal) return refusal;
  if (!term) return "SUBSCRIPTION_NOT_ACTIVE";
  // Only a page that doesn't know of the term yet asks for another first one.
  if (kind === "START") return "VALIDATION_ERROR";
  return kind === "PREPAY" ? "SUBSCRIPTION_NEXT_ALREADY_PAID" : "SUBSCRIPTION_DOWNGRADE_NOT_ALLOWED";
}

function order(call: Call, kind: PurchaseKind): unknown {
  const { body, origin, userId, world } = call;
  const wallet = walletOf(world, userId);
  const plan = PLANS.find(({ id }) => id === body.plan_id);
  if (!plan) throw new Refusal(400, "SUBSCRIPTION_PLAN_NOT_FOUND");
  const { acquiring, code } = currencyOf(call);
  // Only a literal true switches renewal on; the text "true" doesn't.
  const autorenew = body.autorenew === true;
  if (autorenew && acquiring !== RENEWING_ACQUIRING) throw new Refusal(400, "AUTORENEW_NOT_SUPPORTED");
  // The wallet decides which kinds of purchase are open for this plan, and the request merely
  // names one. The check runs again at each order, since the page may show an older state.
  const { channel, kinds, refusal } = purchaseOf(wallet, plan, code);
  const price = priceIn(plan, code);
  if (!price || !kinds.includes(kind)) {
    // If purchaseOf names a channel, it goes along with the refusal, so that the client learns of
    // it.
    throw new Refusal(400, refusalOf(wallet, kind, refusal), { data: channel ? { channel } : undefined });
  }
  // Price and tokens come from the price list, never from the body. Kind, plan and autorenewal are
  // stored with the payment, as they are needed once it is paid.
  const payment = createPayment(world, userId, {
    currency: code,
    price: price.currency_amount,
    tokens: plan.tokens * TOKEN,
    subscription: { kind, planId: plan.id, autorenew },
  });
  return {
    payment_id: payment.id,
    purchase_kind: kind,
    ...price,
    ...openForm(world, payment, origin),
    plan: { id: plan.id, name: plan.name, tokens: plan.tokens },
  };
}

/** False: there was none. */
function forgetCard(world: World, userId: string): boolean {
  const wallet = walletOf(world, userId);
  if (!wallet.autorenew) return false;
  // Clears the failed renewal too, because it belonged to this card. A retry after this is refused
  // with AUTORENEW_OFF.
  wallet.autorenew = null;
  wallet.failedRenewal = null;
  tellSubscription(world, userId);
  return true;
}

/**
 * Null means that a retry is possible. The first reason that fits is given, so a person without a
 * term hears that it ended, not that renewal is off.
 */
function whyNoRetry({ autorenew, failedRenewal, term, waiting }: Wallet): string | null {
  if (!term) return "SUBSCRIPTION_ENDED";
  if (!autorenew) return "AUTORENEW_OFF";
  // A next term that is already paid makes a charge needless; a waiting term from another source
  // doesn't stop the retry.
  if (waiting.some(({ source }) => source === "PAYMENT")) return "NEXT_SUBSCRIPTION_PAID";
  return failedRenewal ? null : "NO_RETRYABLE_ATTEMPT";
}

function retryRenewal({ world, userId }: Call): unknown {
  const wallet = walletOf(world, userId);
  const reason = whyNoRetry(wallet);
  if (reason) throw new Refusal(400, "SUBSCRIPTION_RETRY_NOT_AVAILABLE", { data: { reason } });
  // Looks at the earlier attempts before this one is added. In the other order the present try
  // would count against itself.
  refuseHaste(world, wallet.attempts.renewal, 3, "RENEWAL_RETRY_RATE_LIMITED");
  wallet.attempts.renewal.push(world.clock.now());
  // Read before the calls below, which may change the wallet, so the answer gives the outcome that
  // was acted on.
  const outcome = wallet.renewalOutcome;
  const isCardLost = outcome === "CARD_ERROR";
  if (outcome === "PAID") chargeCard(world, userId);
  // After a card error the card is dropped, so the next retry needs a new one. Any outcome besides
  // PAID and CARD_ERROR changes nothing but the list of attempts.
  if (isCardLost) forgetCard(world, userId);
  return { in_progress: false, outcome, reason: null, card_forgotten: isCardLost };
}

function activate({ world, userId, body }: Call): unknown {
  const wallet = walletOf(world, userId);
  // Searches the waiting terms alone. The current term gets its own refusal, so a second click on
  // the same button isn't answered with "not found".
  const term = wallet.waiting.find(({ id }) => id === body.subscription_id);
  if (!term) {
    const isCurrent = wallet.term !== null && wallet.term.id === body.subscription_id;
    throw isCurrent
      ? new Refusal(400, "SUBSCRIPTION_NOT_WAITING")
      : new Refusal(404, "SUBSCRIPTION_NOT_FOUND");
  }
  // Terms that were paid for can't be started early here; canActivate then judges the others
  // against the current term.
  if (term.source === "PAYMENT") throw new Refusal(400, "SUBSCRIPTION_NOT_BONUS");
  if (!canActivate(wallet, term)) throw new Refusal(400, "CURRENT_SUBSCRIPTION_PAID");
  activateTerm(world, userId, term);
  return subscriptionView(wallet);
}

const subscriptions = { feature: "subscriptions" } as const;

export const subscriptionRoutes: Route[] = [
  route("GET", "/billing/subscription", overview, subscriptions),
  route(
    "POST",
    "/billing/subscription/payments",
    (call) => {
      // Anything but NEXT counts as a first purchase, a missing field included.
      const isNext = call.body.when === "NEXT";
      return order(call, isNext ? "PREPAY" : "START");
    },
    subscriptions,
  ),
  route("POST", "/billing/subscription/upgrades", (call) => order(call, "UPGRADE"), subscriptions),
  route(
    "DELETE",
    "/billing/subscription/autorenewal",
    ({ world, userId }) => ({ card_deleted: forgetCard(world, userId) }),
    subscriptions,
  ),
  route("POST", "/billing/subscription/renewal-attempts", retryRenewal, subscriptions),
  route("POST", "/billing/subscription/activations", activate, subscriptions),
];
