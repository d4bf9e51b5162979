/*
 * Gives the owner a wallet with months of history and everybody else with a role one opening gift.
 * The history is first planned as steps in any convenient order, then sorted by time and run,
 * because a step may read what earlier ones left in the wallet. Running them writes payments and
 * ledger entries; the current term, the waiting one and renewal are set afterwards. Installations
 * should be seeded before this, or costs will name no app.
 */
import { keepUntilEnd, newTerm } from "../changes/subscription.ts";
import { PACKS, planOf, priceIn } from "../priceList.ts";
import type { Json } from "../records.ts";
import {
  type LedgerEntry,
  newPayment,
  type Part,
  type Payment,
  TOKEN,
  walletOf,
  writeEntry,
} from "../wallet.ts";
import { DAY, MINUTE, type Seeding } from "./seeding.ts";

const CARD = "•• 4242";
/** With everything else they make 400 entries. */
const COSTS = 362;
/**
 * Also the distance between the five subscription payments.
 */
const TERM_DAYS = 30;
/** When the current term has begun. */
const LAST_START = 12;

/**
 * The sign of `tokens` gives the direction, and the number is multiplied by TOKEN when written.
 */
type Spent = [daysAgo: number, tokens: number, kind: string, about?: Json, part?: Part];

const purchased = (kind: string, ru: string) => ({ app_purchase: { kind, app: { name: { ru } } } });
const handedOver = (...names: string[]) => ({ app_transfer: { items: names.map((name) => ({ name })) } });

/** Everything but costs and payments; less than nothing has been taken. */
const EVENTS: Spent[] = [
  [148, 50_000, "BONUS", { comment: "Подарок к началу работы" }, "bonus"],
  [131, 10_000, "BONUS", { promo_code: { code: "USED" } }, "bonus"],
  [120, 1200, "CORRECTION", { comment: "Пересчёт за простой" }, "bonus"],
  [111, -15_000, "APP_PURCHASE_HOLD", purchased("INSTALL", "Табло")],
  [109, 15_000, "APP_PURCHASE_HOLD_RETURN", purchased("INSTALL", "Табло")],
  [101, 8000, "APP_SALE", purchased("FORK", "Учёт смен")],
  [91, -20_000, "APP_TRANSFER_HOLD", handedOver("Склад")],
  [88, 20_000, "APP_TRANSFER_HOLD_RETURN", handedOver("Склад")],
  [70, 35_000, "APP_TRANSFER_PROCEEDS", handedOver("Опросы", "Календарь отпусков")],
  [61, -5000, "FINE", { fine_reason: "ABUSE", comment: "Рассылка без согласия" }],
  [47, -40_000, "SUBSCRIPTION_PAUSE", {}, "subscription"],
  [46, 40_000, "SUBSCRIPTION_RESUME", {}, "subscription"],
  [27, 300_000, "SUBSCRIPTION_UPGRADE", { comment: "Рост" }, "subscription"],
];

/** The viewer has paid, spent and been given for five months; the others have just got something to begin with. */
export function seedWallets(seeding: Seeding): void {
  const { now, random, world } = seeding;
  const owner = seeding.person("owner");
  const wallet = walletOf(world, owner);
  const steps: { at: number; run: (at: number) => void }[] = [];
  const plan = (daysAgo: number, run: (at: number) => void) =>
    steps.push({ at: Math.round(now - daysAgo * DAY), run });

  // The sign becomes DEBIT or CREDIT and the amount is stored without it. `comment` is taken out
  // of the details, since an entry has its own place for it.
  const write = (at: number, amount: number, { comment = "", ...about }: Json, part?: Part) => {
    const direction: LedgerEntry["direction"] = amount < 0 ? "DEBIT" : "CREDIT";
    // Built from the ledger's length, so ids follow the order of running, not that of planning.
    const id = seeding.id(`entry ${wallet.ledger.length}`);
    writeEntry(
      wallet,
      { id, direction, amount: Math.abs(amount), at, comment: String(comment), about },
      part,
    );
  };
  const order = (at: number, status: Payment["status"], given: Pick<Payment, "price" | "tokens">) => {
    const isTaken = status === "PAID" || status === "REFUNDED";
    const payment = newPayment({
      id: seeding.id(`payment ${wallet.payments.length}`),
      createdAt: at,
      currency: "RUB",
      status,
      isTaken,
      payer: isTaken ? CARD : null,
      ...given,
    });
    wallet.payments.push(payment);
    return payment;
  };
  // The default pack is drawn when the step runs, after the draws for the costs. An expired or
  // merely created payment is listed but writes no entry, as nothing was taken.
  const buy = (at: number, status: Payment["status"], number = random.between(0, 1)) => {
    const pack = PACKS[number] ?? PACKS[0];
    if (!pack) return;
    const [tokens, price] = [pack.tokens * TOKEN, priceIn(pack, "RUB")?.currency_amount ?? 0];
    const payment = order(at, status, { tokens, price });
    if (payment.isTaken) write(at, tokens, { credit_kind: "PURCHASE" });
  };
  // Looks for the payment bought as REFUNDED, so it must run after that purchase: 50 days ago
  // against 52. That purchase was credited in full, and this entry takes the same tokens back.
  const refund = (at: number) => {
    const payment = wallet.payments.find(({ status }) => status === "REFUNDED");
    if (!payment) return;
    payment.refunded = { price: payment.price, at };
    write(at, -payment.tokens, { credit_kind: "REFUND" }, "purchased");
  };

  // Fourteen purchases, from 149 days ago down to 6.
  for (let daysAgo = 149; daysAgo > 5; daysAgo -= 11) plan(daysAgo, (at) => buy(at, "PAID"));
  plan(52, (at) => buy(at, "REFUNDED", 0));
  plan(50, refund);
  for (const daysAgo of [95, 33]) plan(daysAgo, (at) => buy(at, "EXPIRED", 2));
  // Plans count in days, so ten minutes are given as a fraction of one.
  plan((10 * MINUTE) / DAY, (at) => buy(at, "CREATED", 0));

  const growth = planOf("growth");
  const [tokens, price] = [growth.tokens * TOKEN, priceIn(growth, "RUB")?.currency_amount ?? 0];
  // Terms begin 132, 102, 72, 42 and 12 days ago.
  for (let daysAgo = LAST_START + 4 * TERM_DAYS; daysAgo > 0; daysAgo -= TERM_DAYS) {
    plan(daysAgo, (at) => {
      const left = wallet.parts.subscription;
      // What is left of the previous term goes before the new tokens come; the other way round,
      // the fresh ones would expire too. With nothing left no entry is written.
      if (left) write(at, -left, { credit_kind: "SUBSCRIPTION_EXPIRY" }, "subscription");
      const payment = order(at, "PAID", { tokens, price });
      payment.subscription = { kind: "PREPAY", planId: growth.id, autorenew: true };
      write(at, tokens, { credit_kind: "SUBSCRIPTION", comment: growth.name }, "subscription");
    });
  }
  for (const [daysAgo, amount, credit_kind, about, part] of EVENTS) {
    plan(daysAgo, (at) => write(at, amount * TOKEN, { credit_kind, ...about }, part));
  }

  const apps = [...world.apps.installations.values()].filter(({ ownerId }) => ownerId === owner).slice(0, 5);
  const firstTerm = LAST_START + 4 * TERM_DAYS;
  // The other steps bring at most 38 entries: 14 purchases, the refunded one and its refund, 5
  // terms, 4 expiries and 13 events; 362 + 38 = 400.
  for (let number = 0; number < COSTS; number++) {
    // Without installations the remainder is NaN, `app` is undefined and the cost names no app.
    const app = apps[number % apps.length];
    const about = {
      resource_kind: random.pick(["AI", "AI", "AI", "APPLICATION", "APPLICATION", "STORAGE", "DOMAIN"]),
      ...(app ? { installation: { id: app.id, name: app.name } } : {}),
    };
    const amount = random.between(4000 * TOKEN, 36_000 * TOKEN);
    // The half step keeps the costs inside the span: the first falls about 131.8 days ago, just
    // after the first term's tokens, and the last about 4 hours ago.
    plan(firstTerm * (1 - (number + 0.5) / COSTS), (at) => write(at, -amount, about));
  }

  // Steps of the same moment keep their planned order, as the sort is stable: 72 days ago the
  // purchase runs before the new term.
  for (const { at, run } of steps.sort((a, b) => a.at - b.at)) run(at);
  const term = {
    ...newTerm(growth.id, { source: "PAYMENT", channel: "SITE" }),
    id: seeding.id("term current"),
  };
  const startsAt = now - LAST_START * DAY;
  // Starts with the last subscription payment, 12 days ago.
  wallet.term = { ...term, startsAt, endsAt: startsAt + term.durationMs };
  const gift = newTerm("start", { source: "PROMO_CODE", channel: "BONUS" }, 14);
  wallet.waiting.push({ ...gift, id: seeding.id("term waiting") });
  wallet.autorenew = { card: CARD, currency: "RUB" };
  // Matches the promo code entry among the events.
  wallet.promoCodes.add("USED");
  keepUntilEnd(world, owner);

  const at = now - 90 * DAY;
  const about = { credit_kind: "BONUS" };
  for (const userId of world.roles.keys()) {
    // The owner has a history of his own and gets no gift.
    if (userId === owner) continue;
    const id = seeding.id(`gift ${userId}`);
    const amount = 50_000 * TOKEN;
    writeEntry(walletOf(world, userId), { id, direction: "CREDIT", amount, at, comment: "", about }, "bonus");
  }
}
