/** What is sold, and how it can be paid. Prices are in hundredths of the currency. */
export interface Currency {
  code: string;
  /** The stores of the phones count too, though nobody can pay there from a page. */
  acquirings: string[];
  /** Of one token that is bought without a pack. */
  rate: number;
  /** The bank takes no less. */
  least: number;
}

export const CURRENCIES: readonly Currency[] = [
  { code: "RUB", acquirings: ["CLOUD_PAYMENTS", "APPLE", "GOOGLE"], rate: 0.83334, least: 5000 },
  { code: "UZS", acquirings: ["UZUM", "PAYME"], rate: 120, least: 500_000 },
  { code: "USD", acquirings: ["APPLE", "GOOGLE"], rate: 0.0105, least: 99 },
];

/** Only this one keeps cards, so that it can charge them again. */
export const RENEWING_ACQUIRING = "CLOUD_PAYMENTS";

export const TAX_PERCENT = 20;

interface Offer {
  id: string;
  name: string;
  tokens: number;
  prices: Record<string, number>;
}

export interface Plan extends Offer {
  days: number;
  /** How many may run at a time. */
  apps: number;
  gigabytes: number;
  options: string[];
}

/** The smallest first. */
export const PLANS: readonly Plan[] = [
  {
    id: "start",
    name: "Старт",
    tokens: 500_000,
    days: 30,
    apps: 3,
    gigabytes: 10,
    options: [],
    prices: { RUB: 99_000, UZS: 14_000_000 },
  },
  {
    id: "growth",
    name: "Рост",
    tokens: 2_000_000,
    days: 30,
    apps: 10,
    gigabytes: 50,
    options: ["CALL_TRANSCRIPTION"],
    prices: { RUB: 299_000, UZS: 42_000_000 },
  },
  {
    id: "team",
    name: "Команда",
    tokens: 6_000_000,
    days: 30,
    apps: 30,
    gigabytes: 200,
    options: ["CALL_TRANSCRIPTION"],
    prices: { RUB: 799_000 },
  },
];

export const PACKS: readonly Offer[] = [
  { id: "pack-100", name: "Пробный", tokens: 100_000, prices: { RUB: 83_334, UZS: 12_000_000 } },
  { id: "pack-500", name: "Рабочий", tokens: 500_000, prices: { RUB: 416_667, UZS: 57_000_000 } },
  { id: "pack-2000", name: "Большой", tokens: 2_000_000, prices: { RUB: 1_250_000, UZS: 180_000_000 } },
  { id: "pack-10000", name: "Запас на год", tokens: 10_000_000, prices: { RUB: 5_000_000 } },
];

export interface PromoCode {
  code: string;
  /** Tokens, or a plan for some days. */
  reward: { tokens: number } | { planId: string; days: number };
  /** Why nobody gets it any more. */
  refusal?: "PROMO_CODE_EXPIRED" | "PROMO_CODE_EXHAUSTED";
}

export const PROMO_CODES: readonly PromoCode[] = [
  { code: "BONUS", reward: { tokens: 25_000 } },
  { code: "PLAN", reward: { planId: "start", days: 14 } },
  { code: "USED", reward: { tokens: 10_000 } },
  { code: "OLD", reward: { tokens: 10_000 }, refusal: "PROMO_CODE_EXPIRED" },
  { code: "FULL", reward: { tokens: 10_000 }, refusal: "PROMO_CODE_EXHAUSTED" },
];

export function planOf(id: string): Plan {
  const plan = PLANS.find((known) => known.id === id);
  if (!plan) throw new Error(`No plan is called "${id}"`);
  return plan;
}

/** Null: it isn't sold in that currency. */
export function priceIn({ prices }: Offer, currency: string) {
  const price = new Map(Object.entries(prices)).get(currency);
  return price === undefined ? null : { currency, currency_amount: price };
}
