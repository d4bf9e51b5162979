import type { Json } from "./records.ts";
import type { World } from "./world.ts";

/** All amounts of a wallet are whole fractions of a token: `5 * TOKEN` is five tokens. */
export const TOKEN = 1_000_000;

/** What a balance is made of, in the order in which it is spent. */
export const PARTS = ["subscription", "bonus", "purchased"] as const;
export type Part = (typeof PARTS)[number];

export interface LedgerEntry {
  id: string;
  direction: "DEBIT" | "CREDIT";
  amount: number;
  balanceAfter: number;
  at: number;
  comment: string;
  /** What it was for, in the form that the wire has: credit_kind, installation, app_purchase … */
  about: Json;
}

/** A time for which somebody has a plan. */
export interface Term {
  id: string;
  planId: string;
  source: "PAYMENT" | "PROMO_CODE" | "WELCOME" | "GRANT";
  channel: "SITE" | "APPLE" | "GOOGLE" | "BONUS";
  durationMs: number;
  /** What comes with it when it begins. */
  tokens: number;
  /** The term had begun when another one took its place. */
  paused: boolean;
}

export interface CurrentTerm extends Term {
  startsAt: number;
  endsAt: number;
}

export type PurchaseKind = "START" | "UPGRADE" | "PREPAY";

export interface Payment {
  id: string;
  status: "CREATED" | "PAID" | "REFUNDED" | "EXPIRED";
  createdAt: number;
  currency: string;
  /** In hundredths of the currency, like everything that a bank counts. */
  price: number;
  tokens: number;
  /** The card, once somebody has paid. */
  payer: string | null;
  refunded: { price: number; at: number } | null;
  /** What it buys besides tokens. */
  subscription: { kind: PurchaseKind; planId: string; autorenew: boolean } | null;
  /** The bank has the money, whether the service has heard of it or not. */
  isTaken: boolean;
  /** The addresses of its form at the bank, each with the page that it leads back to. */
  links: { id: string; origin: string; expiresAt: number }[];
}

export interface Wallet {
  parts: Record<Part, number>;
  /** Oldest first, like the payments. */
  ledger: LedgerEntry[];
  payments: Payment[];
  term: CurrentTerm | null;
  /** In the order in which they will begin. */
  waiting: Term[];
  autorenew: { card: string; currency: string } | null;
  /** The last renewal was refused: it can be tried again, and will be by itself at `nextAt`. */
  failedRenewal: { nextAt: number | null } | null;
  /** How the next attempt ends; PAID unless a test says otherwise. */
  renewalOutcome: string;
  /** When the owner tried to renew, or typed a code that is none. */
  attempts: { renewal: number[]; promoCode: number[] };
  promoCodes: Set<string>;
  /** Undoes the end of the current term. */
  keepTerm: (() => void) | null;
}

const newWallet = (): Wallet => ({
  parts: { subscription: 0, bonus: 0, purchased: 0 },
  ledger: [],
  payments: [],
  term: null,
  waiting: [],
  autorenew: null,
  failedRenewal: null,
  renewalOutcome: "PAID",
  attempts: { renewal: [], promoCode: [] },
  promoCodes: new Set(),
  keepTerm: null,
});

export function walletOf({ wallets }: World, userId: string): Wallet {
  const wallet = wallets.get(userId) ?? newWallet();
  wallets.set(userId, wallet);
  return wallet;
}

export const newPayment = (
  given: Pick<Payment, "id" | "createdAt" | "currency" | "price" | "tokens"> & Partial<Payment>,
): Payment => ({
  status: "CREATED",
  payer: null,
  refunded: null,
  subscription: null,
  isTaken: false,
  links: [],
  ...given,
});

export const totalOf = ({ parts }: Wallet) => parts.subscription + parts.bonus + parts.purchased;

/** Changes the parts and writes the history; `bookEntry` also tells it. False: the balance doesn't cover it. */
export function writeEntry(wallet: Wallet, entry: Omit<LedgerEntry, "balanceAfter">, part?: Part): boolean {
  const { amount, direction } = entry;
  const { ledger, parts } = wallet;
  if (direction === "CREDIT") parts[part ?? "purchased"] += amount;
  else {
    if (amount > totalOf(wallet)) return false;
    let left = amount;
    for (const name of part ? [part, ...PARTS] : PARTS) {
      const taken = Math.min(left, parts[name]);
      parts[name] -= taken;
      left -= taken;
    }
  }
  ledger.push({ ...entry, balanceAfter: totalOf(wallet) });
  return true;
}
