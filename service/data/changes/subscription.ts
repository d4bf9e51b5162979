import { newId } from "../ids.ts";
import { planOf, priceIn } from "../priceList.ts";
import { newPayment, type PurchaseKind, type Term, TOKEN, walletOf } from "../wallet.ts";
import type { World } from "../world.ts";
import { bookEntry, tellSubscription } from "./wallet.ts";

const DAY = 24 * 3_600_000;

export function newTerm(planId: string, given: Pick<Term, "source" | "channel">, days = 0): Term {
  const plan = planOf(planId);
  const durationMs = (days || plan.days) * DAY;
  return { id: newId(), planId, ...given, durationMs, tokens: plan.tokens * TOKEN, paused: false };
}

/** The term's tokens come now, and go with its end. */
export function beginTerm(
  world: World,
  userId: string,
  term: Term,
  {
    kind = "SUBSCRIPTION",
    paymentId,
    startsAt = world.clock.now(),
  }: { kind?: string; paymentId?: string; startsAt?: number } = {},
): void {
  const wallet = walletOf(world, userId);
  const endsAt = startsAt + term.durationMs;
  wallet.term = { ...term, paused: false, startsAt, endsAt };
  wallet.failedRenewal = null;
  keepUntilEnd(world, userId);
  bookEntry(world, userId, {
    direction: "CREDIT",
    amount: term.tokens,
    part: "subscription",
    paymentId,
    about: { credit_kind: term.paused ? "SUBSCRIPTION_RESUME" : kind },
    comment: planOf(term.planId).name,
  });
  tellSubscription(world, userId);
}

export function keepUntilEnd(world: World, userId: string): void {
  const wallet = walletOf(world, userId);
  wallet.keepTerm?.();
  const endsAt = wallet.term?.endsAt;
  wallet.keepTerm = endsAt ? world.later(endsAt - world.clock.now(), () => endTerm(world, userId)) : null;
}

/** Takes away what is left of the term's tokens. */
function takeTokens(
  world: World,
  userId: string,
  kind: "SUBSCRIPTION_EXPIRY" | "SUBSCRIPTION_PAUSE",
): number {
  const left = walletOf(world, userId).parts.subscription;
  if (left) {
    const about = { credit_kind: kind };
    bookEntry(world, userId, { direction: "DEBIT", amount: left, part: "subscription", about });
  }
  return left;
}

/** The next one begins at once; without one the subscription is over. */
export function endTerm(world: World, userId: string): void {
  const wallet = walletOf(world, userId);
  const { term } = wallet;
  if (!term) return;
  const isPaid = wallet.waiting.some(({ source }) => source === "PAYMENT");
  if (wallet.autorenew && !wallet.failedRenewal && !isPaid) chargeCard(world, userId);
  takeTokens(world, userId, "SUBSCRIPTION_EXPIRY");
  wallet.term = null;
  const next = wallet.waiting.shift();
  if (next) beginTerm(world, userId, next, { startsAt: term.endsAt });
  else {
    wallet.autorenew = null;
    wallet.failedRenewal = null;
    tellSubscription(world, userId);
  }
}

/** Pays the same plan for one more term with the card that the bank has kept. */
export function chargeCard(world: World, userId: string): void {
  const wallet = walletOf(world, userId);
  const { autorenew, term } = wallet;
  if (!autorenew || !term) return;
  const plan = planOf(term.planId);
  const payment = newPayment({
    id: newId(),
    createdAt: world.clock.now(),
    status: "PAID",
    isTaken: true,
    payer: autorenew.card,
    currency: autorenew.currency,
    price: priceIn(plan, autorenew.currency)?.currency_amount ?? 0,
    tokens: plan.tokens * TOKEN,
    subscription: { kind: "PREPAY", planId: plan.id, autorenew: true },
  });
  wallet.payments.push(payment);
  wallet.failedRenewal = null;
  addTerm(world, userId, newTerm(plan.id, { source: "PAYMENT", channel: "SITE" }), { paymentId: payment.id });
}

const rank = ({ paused, source }: Term) => (paused ? 0 : source === "PAYMENT" ? 1 : 2);

/** Begins when there is nothing else, or when it is a higher plan; otherwise it waits for its turn. */
export function addTerm(
  world: World,
  userId: string,
  term: Term,
  { kind, paymentId }: { kind?: PurchaseKind; paymentId?: string } = {},
): void {
  const { term: current, waiting } = walletOf(world, userId);
  // The tokens that are left of the lower plan stay.
  if (current && kind === "UPGRADE")
    beginTerm(world, userId, term, { kind: "SUBSCRIPTION_UPGRADE", paymentId });
  else if (!current) beginTerm(world, userId, term, { paymentId });
  else {
    const place = waiting.findIndex((other) => rank(other) > rank(term));
    waiting.splice(place === -1 ? waiting.length : place, 0, term);
    tellSubscription(world, userId);
  }
}

/** A waiting term takes the place of the current one, which goes on after it with what it had left. */
export function activateTerm(world: World, userId: string, term: Term): void {
  const wallet = walletOf(world, userId);
  const { term: current } = wallet;
  wallet.waiting = wallet.waiting.filter((other) => other !== term);
  if (current) {
    const durationMs = current.endsAt - world.clock.now();
    const tokens = takeTokens(world, userId, "SUBSCRIPTION_PAUSE");
    const { endsAt: _, startsAt: __, ...rest } = current;
    wallet.waiting.unshift({ ...rest, durationMs, tokens, paused: true });
  }
  beginTerm(world, userId, term);
}
