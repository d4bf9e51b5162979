import { type MoneyValue, sumMoney } from "@/shared/lib/money/money";
import type { BalanceParts, Price, SubscriptionPlan } from "./records";

/** A pack or a plan. */
interface Offer {
  id: string;
  tokens: number;
  price: Price | null;
}

const LEAST_DISCOUNT = 5;

const pricedOffers = (offers: readonly Offer[]) =>
  offers.flatMap(({ id, tokens, price }) =>
    price && price.currencyAmount > 0 && tokens > 0 ? [{ id, tokens, ...price }] : [],
  );

/** By offer, how many percent a token costs less than in the smallest one. */
export function packageDiscounts(offers: readonly Offer[]): Map<string, number> {
  const priced = pricedOffers(offers);
  const discounts = new Map<string, number>();
  const base = priced.toSorted((a, b) => a.tokens - b.tokens)[0];
  if (!base) return discounts;
  for (const { id, currency, currencyAmount, tokens } of priced) {
    if (id === base.id || currency !== base.currency) continue;
    // Multiplied first: a quarter less has to stay 25 and not become 24.999…
    const share = (currencyAmount * base.tokens * 100) / (tokens * base.currencyAmount);
    const discount = Math.floor(100 - share);
    if (discount >= LEAST_DISCOUNT) discounts.set(id, discount);
  }
  return discounts;
}

/** The one with the most tokens for the money, where they can be compared. */
export function bestValueOffer(offers: readonly Offer[]): string | null {
  const priced = pricedOffers(offers);
  if (priced.length < 2 || new Set(priced.map(({ currency }) => currency)).size > 1) return null;
  const value = ({ tokens, currencyAmount }: (typeof priced)[number]) => tokens / currencyAmount;
  return priced.reduce((best, offer) => (value(offer) > value(best) ? offer : best)).id;
}

export const offersUpgrade = (plans: readonly SubscriptionPlan[]) =>
  plans.some(({ purchase }) => purchase.kinds.includes("UPGRADE"));

/** What ends with the term, and what stays. */
export function splitFreeTokens({ subscription, bonus, purchased, expiresAt }: BalanceParts): {
  subscription: MoneyValue;
  free: MoneyValue;
  expiresAt: number | null;
} {
  return { subscription, free: sumMoney([bonus, purchased], subscription.scale), expiresAt };
}
