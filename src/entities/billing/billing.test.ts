// @vitest-environment jsdom

import { afterEach, expect, test, vi } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { makeMoney } from "@/shared/lib/money/money";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import type { PersonId } from "@/shared/lib/wire/ids";
import { resolveAcquiring } from "./acquirings";
import { balanceTone } from "./balanceTone";
import { billingReturnTarget } from "./bankReturn";
import { groupHistoryByDay, historyTotals } from "./days";
import { BillingLimitTooLargeError, toBillingError } from "./errors";
import { bestValueOffer, packageDiscounts } from "./offers";
import { type PendingBankPayment, pendingPaymentsOf, usePendingPaymentsStore } from "./pendingPayments";
import { type PendingSubscriptionPurchase, usePendingSubscriptionStore } from "./pendingSubscription";
import { parseHistoryPage, parseWalletBalance } from "./records";
import { attentionKey, isSubscriptionPaid, subscriptionAttention } from "./subscription";
import { billingErrorText, isRetryableBillingError } from "./texts";

const DAY = 86_400_000;
const spaced = (text: string) => text.replaceAll("\u00a0", " ");

const refusal = (status: number, code: string | null, data?: object, retryAfter = "") =>
  new ApiError({
    status,
    url: "/billing",
    errorCode: code,
    serverMessage: "от сервера",
    body: { error_code: code, data },
    headers: new Headers({ "retry-after": retryAfter }),
  });

test.each([
  [refusal(404, null), "Покупка токенов пока недоступна на этом сервере", false],
  [refusal(500, null), "Не получилось. Попробуйте ещё раз", true],
  [refusal(503, null), "Касса не отвечает", true],
  [
    refusal(503, "PAYMENTS_UNAVAILABLE", { retryable: false }),
    "Платёжный сервис не отвечает. Попробуйте ещё раз",
    true,
  ],
  [
    new AccessDeniedError(refusal(403, "PHONE_NOT_VERIFIED")),
    "Кошелёк и подписка доступны после подтверждения номера телефона",
    false,
  ],
  [new AccessDeniedError(refusal(403, "constructor")), "Не получилось. Попробуйте ещё раз", true],
  [refusal(400, "NEW_REASON", { retryable: true }), "от сервера", true],
  [
    refusal(429, "RENEWAL_RETRY_RATE_LIMITED", {}, "30"),
    "Слишком много попыток — попробуйте через 30 с",
    true,
  ],
  [
    refusal(429, "RENEWAL_RETRY_RATE_LIMITED", {}, "Wed, 21 Oct 2026 07:28:00 GMT"),
    "Слишком много попыток — попробуйте через минуту",
    true,
  ],
  [
    refusal(400, "AMOUNT_BELOW_MINIMUM", { min_currency_amount: 10_000, currency: "RUB" }),
    "Сумма меньше минимальной для оплаты — от 100,00 ₽",
    false,
  ],
  [
    refusal(400, "SUBSCRIPTION_CHANNEL_CONFLICT", { channel: "APPLE" }),
    "Подписка оформлена в App Store — управляйте ей там",
    false,
  ],
])("%o is told as: %s", (error, text, isRetryable) => {
  const failure = toBillingError(error);
  expect(spaced(billingErrorText(failure))).toBe(text);
  expect(isRetryableBillingError(failure)).toBe(isRetryable);
});

test("a page that is too large tells which one isn't", () => {
  const limits = [{ max_limit: 50 }, {}].map((data) => toBillingError(refusal(400, "LIMIT_TOO_LARGE", data)));
  expect(limits).toEqual([new BillingLimitTooLargeError(50), new BillingLimitTooLargeError(null)]);
  expect(limits).toMatchObject([{ limit: 50 }, { limit: null }]);
});

test("what the service doesn't have is told from what the viewer doesn't have", () => {
  const wallet = { balance: 5, fraction_scale: 100 };
  const old = parseWalletBalance(wallet);
  expect(old).toEqual({ total: makeMoney(5, 0, 100), parts: null });
  expect(parseWalletBalance({ ...wallet, subscription: null, low_balance_threshold: null })).toEqual({
    ...old,
    subscription: null,
    lowBalanceThreshold: null,
  });
  expect(parseWalletBalance({ balance: "много" })?.total).toBeNull();
});

const term = {
  id: "t",
  plan: { id: "start", name: "Старт" },
  source: "PAYMENT",
  channel: "SITE",
  tokens: 1000,
  tokens_fractions: 0,
  starts_at: Date.now() - DAY,
  ends_at: Date.now() + 3 * DAY,
};
const off = { enabled: false };

test.each([
  ["no term", {}, "none"],
  [
    "a refused card, ending tomorrow",
    { current_subscription: term, autorenew: off, retry_available: true },
    "retry:t",
  ],
  ["off, three days left", { current_subscription: term, autorenew: off }, "ending:t"],
  [
    "off, a moment more",
    { current_subscription: { ...term, ends_at: term.ends_at + 1 }, autorenew: off },
    null,
  ],
  ["nobody knows whether it renews", { current_subscription: term }, null],
  ["from an app store", { current_subscription: { ...term, channel: "APPLE" }, autorenew: off }, null],
  ["the next one waits", { current_subscription: term, autorenew: off, waiting_subscriptions: [term] }, null],
])("a subscription with %s: %o wants %s", (_name, subscription, key) => {
  const state = parseWalletBalance({ subscription })?.subscription ?? null;
  const known = { state, parts: null, isPaymentPending: false, now: term.ends_at - 3 * DAY };
  const attention = subscriptionAttention(known);
  expect(attention && attentionKey(attention)).toBe(key);
  expect(subscriptionAttention({ ...known, isPaymentPending: true })).toBeNull();
});

test.each([
  [0, 0, "tokensOut"],
  [0, 1, undefined],
])("of the term's tokens %i and %i parts are left: %s", (units, fractions, kind) => {
  const wallet = parseWalletBalance({
    subscription_balance: units,
    subscription_balance_fractions: fractions,
    fraction_scale: 100,
    bonus_balance: 7,
    purchased_balance: 7,
    subscription: { current_subscription: term },
  });
  const { parts = null, subscription: state = null } = wallet ?? {};
  expect(subscriptionAttention({ state, parts, isPaymentPending: false, now: 0 })?.kind).toBe(kind);
});

test.each([
  [null, 10, "normal"],
  [makeMoney(-1, 99, 100), 10, "negative"],
  [makeMoney(9, 99, 100), 10, "low"],
  [makeMoney(10, 0, 100), 10, "normal"],
  [makeMoney(5, 0, 100), undefined, "normal"],
])("a balance of %o with a threshold of %s is %s", (balance, threshold, tone) => {
  expect(balanceTone(balance, threshold)).toBe(tone);
});

test.each([
  [["CLOUD_PAYMENTS"], null, undefined, false],
  [["PAYME", "APPLE"], null, "PAYME", false],
  [["UZUM", "PAYME"], null, null, true],
  [["UZUM", "PAYME"], "PAYME", "PAYME", false],
  [["UZUM", "PAYME"], "CLOUD_PAYMENTS", null, true],
  [["APPLE"], null, null, false],
])("paying through %o with %s picked names %s", (acquirings, picked, acquiring, needsChoice) => {
  expect(resolveAcquiring({ currency: "RUB", acquirings }, picked)).toMatchObject({ acquiring, needsChoice });
});

test("packs are compared in one currency only", () => {
  const pack = (id: string, tokens: number, currencyAmount: number, currency = "RUB") => ({
    id,
    tokens,
    price: { currency, currencyAmount },
  });
  const packs = [pack("s", 100_000, 83_334), pack("m", 500_000, 416_667), pack("l", 2_000_000, 1_250_000)];
  const foreign = pack("usd", 9_000_000, 100, "USD");
  expect([...packageDiscounts([...packs, foreign])]).toEqual([["l", 25]]);
  expect(bestValueOffer(packs)).toBe("l");
  expect([bestValueOffer([...packs, foreign]), bestValueOffer(packs.slice(0, 1))]).toEqual([null, null]);
});

test("a day of history ends at midnight, and tokens that expired were not spent", () => {
  const midnight = new Date(2026, 4, 2).getTime();
  const entry = (id: string, created_at: number, amount: unknown, credit_kind?: string) => ({
    id,
    created_at,
    amount,
    credit_kind,
    amount_fractions: 60,
    direction: "DEBIT",
  });
  const read = (...transactions: object[]) => {
    const page = parseHistoryPage({ total: 9, fraction_scale: 100, transactions });
    return groupHistoryByDay(page?.transactions ?? [], 100);
  };
  const days = read(
    entry("c", midnight + 60_000, 1),
    entry("b", midnight - 60_000, 1),
    entry("a", midnight - 90_000, 1),
    entry("x", midnight - 99_000, 500, "SUBSCRIPTION_EXPIRY"),
  );
  expect([...days.values()].map(({ debit, transactions }) => [debit, transactions.length])).toEqual([
    [makeMoney(1, 60, 100), 1],
    [makeMoney(3, 20, 100), 3],
  ]);
  expect(historyTotals(days, 100)).toEqual({ debit: makeMoney(4, 80, 100), credit: makeMoney(0, 0, 100) });
  expect(historyTotals(read(entry("c", midnight, 1), entry("?", midnight, "1")), 100).debit).toBeNull();
});

const ANNA = "anna" as PersonId;
const BORIS = "boris" as PersonId;

const payment = (paymentId: string, change: Partial<PendingBankPayment> = {}): PendingBankPayment => ({
  paymentId,
  ownerId: ANNA,
  createdAt: Date.now(),
  currency: "RUB",
  currencyAmount: 100,
  amount: 1,
  amountFractions: 0,
  fractionScale: 1,
  paymentUrl: "https://bank",
  expiresAt: null,
  ...change,
});
const purchase = (paymentId: string, createdAt = Date.now()): PendingSubscriptionPurchase => ({
  paymentId,
  ownerId: ANNA,
  createdAt,
  purchaseKind: "START",
  planName: "Старт",
  currency: "RUB",
  currencyAmount: 100,
  paymentUrl: null,
  expiresAt: null,
  baselineTermIds: [],
});

const PAYMENTS = "qlo.billing.pendingPayments.v1";
const store = () => usePendingPaymentsStore.getState();
const waiting = () => pendingPaymentsOf(store(), ANNA).map(({ paymentId }) => paymentId);

afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
  usePendingPaymentsStore.setState({ pending: {}, settled: new Map() });
  usePendingSubscriptionStore.setState({ pending: {}, paid: {} });
});

test("what another tab sends to the bank is not forgotten by this one", () => {
  store().add(payment("here"));
  const elsewhere = { there: payment("there"), broken: { paymentId: "broken" } };
  const { state } = JSON.parse(localStorage.getItem(PAYMENTS) ?? "");
  localStorage.setItem(PAYMENTS, JSON.stringify({ state: { pending: { ...state.pending, ...elsewhere } } }));
  store().settle("here", "paid");
  store().remove("here", BORIS);
  expect(waiting().toSorted()).toEqual(["here", "there"]);
  store().remove("here", ANNA);
  store().add(payment("others", { ownerId: BORIS }));
  expect(waiting()).toEqual(["there"]);
  expect(pendingPaymentsOf(store(), null)).toEqual([]);
});

test("a payment is awaited for seven days, over reloads", async () => {
  const reload = async () => {
    vi.resetModules();
    const { usePendingPaymentsStore: reloaded } = await import("./pendingPayments");
    return Object.keys(reloaded.getState().pending);
  };
  vi.useFakeTimers({ toFake: ["Date"] });
  store().add(payment("p"));
  vi.setSystemTime(Date.now() + 7 * DAY);
  expect(await reload()).toEqual(["p"]);
  vi.setSystemTime(Date.now() + 1);
  expect(await reload()).toEqual([]);
});

test("money that went back stays back", () => {
  for (const outcome of ["paid", "refunded", "paid"] as const) store().settle("p", outcome);
  expect(store().settled.get("p")).toBe("refunded");
});

test("a person waits for one subscription, until it is paid", () => {
  const { add, dismiss, markPaid } = usePendingSubscriptionStore.getState();
  const now = () => {
    const { paid, pending } = usePendingSubscriptionStore.getState();
    return [pending[ANNA]?.paymentId, paid[ANNA]?.paymentId];
  };
  add(purchase("first"));
  add(purchase("second"));
  markPaid("first");
  expect(now()).toEqual(["second", undefined]);
  markPaid("second");
  expect(now()).toEqual([undefined, "second"]);
  add(purchase("third"));
  expect(now()).toEqual(["third", undefined]);
  dismiss(ANNA);
  expect(now()).toEqual([undefined, undefined]);
});

test("a subscription that was paid isn't awaited again, whatever plan there is after a reload", async () => {
  const { add, markPaid } = usePendingSubscriptionStore.getState();
  add(purchase("first"));
  markPaid("first");
  vi.resetModules();
  const reloaded = (await import("./pendingSubscription")).usePendingSubscriptionStore.getState();
  const stored = reloaded.pending[ANNA];
  expect(stored && isSubscriptionPaid(stored, null, new Map())).toBe(true);
});

test.each([
  ["the term that was bought", {}, true],
  ["one that was there before", { id: "old" }, false],
  ["a gift of the same plan", { source: "GRANT" }, false],
  ["another plan, paid on another device", { plan: { id: "team", name: "Команда" } }, false],
])("%s shows that a subscription is paid: %s", (_name, change, isPaid) => {
  const subscription = { waiting_subscriptions: [{ ...term, ...change }] };
  const state = parseWalletBalance({ subscription })?.subscription ?? null;
  const bought = { ...purchase("s"), baselineTermIds: ["old"] };
  expect(isSubscriptionPaid(bought, state, new Map())).toBe(isPaid);
  expect(isSubscriptionPaid(bought, state, new Map([["s", "paid"]]))).toBe(true);
});

test.each([
  ["s", [], 5, "/billing/subscription?bank=fail"],
  ["a&b", [9], 5, "/billing/purchase?payment=a%26b&bank=fail"],
  [" ", [5], 5, "/billing/subscription?bank=fail"],
  [null, [9], 5, "/billing/purchase?payment=p9&bank=fail"],
  [null, [9, 3], null, "/billing/purchase?payment=p9&bank=fail"],
  [null, [], null, "/billing"],
])(
  "the bank returns with %s, payments of %o and a subscription of %s: %s",
  (told, payments, bought, target) => {
    const returned = billingReturnTarget({
      outcome: "fail",
      paymentIdParam: told,
      pending: payments.map((createdAt) => payment(`p${createdAt}`, { createdAt })),
      subscription: bought === null ? null : purchase("s", bought),
    });
    expect(returned).toBe(target);
  },
);
