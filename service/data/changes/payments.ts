import { newId, newKey } from "../ids.ts";
import { newPayment, type Payment, TOKEN, totalOf, walletOf } from "../wallet.ts";
import type { World } from "../world.ts";
import { addTerm, newTerm } from "./subscription.ts";
import { bookEntry, tellBalance } from "./wallet.ts";

const LINK_MS = 20 * 60_000;
const PAYMENT_MS = 24 * 3_600_000;
const CARD = "•• 4242";

type Ordered = Pick<Payment, "currency" | "price" | "tokens" | "subscription">;

export function createPayment(world: World, userId: string, ordered: Ordered): Payment {
  const payment = newPayment({ id: newId(), createdAt: world.clock.now(), ...ordered });
  walletOf(world, userId).payments.push(payment);
  world.later(PAYMENT_MS, () => expirePayment(payment));
  return payment;
}

/** One more address of its form at the bank; the earlier ones stay good until their time is up. */
export function openForm(world: World, payment: Payment, origin: string) {
  const link = { id: newKey(), origin, expiresAt: world.clock.now() + LINK_MS };
  payment.links.push(link);
  return { payment_url: `${world.bankUrl}/pay/${link.id}`, expires_at: link.expiresAt };
}

export function expirePayment(payment: Payment): void {
  if (payment.status === "CREATED" && !payment.isTaken) payment.status = "EXPIRED";
}

/** The bank takes the money, once, and tells the service at once or later. */
export function takeMoney(world: World, userId: string, payment: Payment, confirmAfterMs = 0): void {
  if (payment.status !== "CREATED" || payment.isTaken) return;
  payment.isTaken = true;
  // Nobody needs two subscriptions: the payment that comes first closes the others.
  if (payment.subscription) {
    for (const other of walletOf(world, userId).payments) if (other.subscription) expirePayment(other);
  }
  if (confirmAfterMs) world.later(confirmAfterMs, () => settlePayment(world, userId, payment));
  else settlePayment(world, userId, payment);
}

/** The bank says that it is paid: that counts once, and also when the payment had been given up. */
export function settlePayment(world: World, userId: string, payment: Payment): void {
  const { currency, id: paymentId, subscription, tokens } = payment;
  if (payment.status === "PAID" || payment.status === "REFUNDED") return;
  Object.assign(payment, { status: "PAID", isTaken: true, payer: CARD });
  if (!subscription) {
    const about = { credit_kind: "PURCHASE" };
    bookEntry(world, userId, { direction: "CREDIT", amount: tokens, about, paymentId });
    return;
  }
  const { autorenew, kind, planId } = subscription;
  walletOf(world, userId).autorenew = autorenew ? { card: CARD, currency } : null;
  addTerm(world, userId, newTerm(planId, { source: "PAYMENT", channel: "SITE" }), { kind, paymentId });
}

/** Tokens that are spent already can't be taken back. */
export function refundPayment(world: World, userId: string, payment: Payment, share: number): void {
  if (payment.status !== "PAID") return;
  payment.status = "REFUNDED";
  payment.refunded = { price: Math.round(payment.price * share), at: world.clock.now() };
  const wallet = walletOf(world, userId);
  const amount = Math.min(Math.floor((payment.tokens / TOKEN) * share) * TOKEN, totalOf(wallet));
  const about = { credit_kind: "REFUND" };
  const part = payment.subscription ? "subscription" : "purchased";
  if (amount) bookEntry(world, userId, { direction: "DEBIT", amount, part, about, paymentId: payment.id });
  else tellBalance(world, userId, { payment_id: payment.id, direction: "DEBIT", ...about });
}
