import { type MoneyValue, makeMoney } from "@/shared/lib/money/money";
import { parseServerTime } from "@/shared/lib/time";
import { asNumber, asRecord, asText, type WireRecord } from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  flag,
  id,
  kind,
  listOf,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  whole,
} from "@/shared/lib/wire/record";

const serverTime = kind((value) => parseServerTime(value) || null);

/** How many fractions make a token, told once for all amounts of an answer. */
const scaleOf = (answer: WireRecord | null): number => Math.max(asNumber(answer?.fraction_scale) ?? 1, 1);

/** Whole tokens in one field, the rest beside it. What can't be read is no amount, and not an empty one. */
const tokensAt = (name: string, scale?: number) =>
  whole<MoneyValue>((wire) => {
    const units = asNumber(wire[name]);
    if (units === null) return undefined;
    return makeMoney(units, asNumber(wire[`${name}_fractions`]) ?? 0, scale ?? scaleOf(wire));
  });

/** Whose tokens go first: those of the subscription, which end with its term, then the given ones, then the bought. */
export type BalanceParts = Parsed<typeof readBalanceParts>;
export const readBalanceParts = record({
  subscription: tokensAt("subscription_balance"),
  bonus: tokensAt("bonus_balance"),
  purchased: tokensAt("purchased_balance"),
  /** When those of the subscription end. */
  expiresAt: serverTime("subscription_balance_expires_at", "subscription_expires_at").orNull,
});

const planRef = { id: exactId("id"), name: text("name").or("") };
const parsePlanRef = record(planRef);

/** What the bank takes, in hundredths of the currency. */
export type Price = Parsed<typeof parsePrice>;
const parsePrice = record({ currency: filledText("currency"), currencyAmount: number("currency_amount") });

const termFields = {
  id: exactId("id"),
  plan: kind(parsePlanRef)("plan"),
  /** PAYMENT, PROMO_CODE, WELCOME, GRANT … */
  source: text("source").or(""),
  /** APPLE, GOOGLE, SITE, BONUS … */
  channel: text("channel").or(""),
  tokens: number("tokens").or(0),
  tokensFractions: number("tokens_fractions").or(0),
};

/** A time for which a plan is paid or given. */
export type SubscriptionTerm = Parsed<typeof parseTerm>;
const parseTerm = record({ ...termFields, startsAt: serverTime("starts_at"), endsAt: serverTime("ends_at") });

/** A term that begins when those before it have ended. */
export type WaitingTerm = Parsed<typeof parseWaitingTerm>;
const parseWaitingTerm = record({
  ...termFields,
  expectedStartsAt: serverTime("expected_starts_at").orNull,
  expectedEndsAt: serverTime("expected_ends_at").orNull,
  isPaused: flag("paused").or(false),
  durationMs: number("duration_ms").orNull,
  canBeginNow: flag("activatable").or(false),
});

const NO_LIMITS = { maxRunningApps: 0, storageGigabytes: 0, storageCeilingBytes: 0 };

const stateFields = {
  tariff: kind(parsePlanRef)("tariff").orNull,
  term: kind(parseTerm)("current_subscription").orNull,
  waiting: listOf(parseWaitingTerm)("waiting_subscriptions").or([]),
  options: listOf(asText)("options").or([]),
  limits: kind(
    record({
      maxRunningApps: number("max_running_installations").or(0),
      storageGigabytes: number("storage_gigabytes").or(0),
      storageCeilingBytes: number("storage_ceiling_bytes").or(0),
    }),
  )("limits").or(NO_LIMITS),
  /** What the next term will be. */
  renewal: kind(
    record({
      plan: kind(record({ ...planRef, tariffId: exactId("tariff_id").orNull }))("plan"),
      price: kind(parsePrice)("price").orNull,
    }),
  )("renewal").orNull,
  autorenew: kind(
    record({
      isOn: flag("enabled").or(false),
      cardMask: filledText("card_mask").orNull,
      currency: filledText("currency").orNull,
      currencyAmount: number("currency_amount").orNull,
    }),
  )("autorenew").orNull,
  /** The card was refused and may be charged again. */
  canRetryRenewal: flag("retry_available").or(false),
  nextAttemptAt: serverTime("next_attempt_at").orNull,
};

export type SubscriptionState = Parsed<typeof parseSubscriptionState>;
const parseSubscriptionState = record(stateFields);

/** Begin now, move up now, or pay the next term ahead. */
export type PurchaseKind = (typeof PURCHASE_KINDS)[number];
export const PURCHASE_KINDS = ["START", "UPGRADE", "PREPAY"] as const;

const parsePlanPurchase = record({
  kinds: listOf((sent) => PURCHASE_KINDS.find((known) => known === sent))("kinds").or([]),
  /** Why it can't be bought now, as a code. */
  refusal: filledText("refusal").orNull,
  channel: filledText("channel").orNull,
});
export type PlanPurchase = Parsed<typeof parsePlanPurchase>;

export type SubscriptionPlan = Parsed<typeof parsePlan>;
const parsePlan = record({
  ...planRef,
  tokens: number("tokens").or(0),
  termDays: number("term_days").or(0),
  maxRunningApps: number("max_running_installations").or(0),
  storageGigabytes: number("storage_gigabytes").or(0),
  options: listOf(asText)("options").or([]),
  price: kind(parsePrice)("price").orNull,
  purchase: kind(parsePlanPurchase)("purchase").or<PlanPurchase>({ kinds: [], refusal: null, channel: null }),
});

/** The subscription with all that can be bought, priced in one currency. */
export type SubscriptionOverview = Parsed<typeof parseSubscriptionOverview>;
export const parseSubscriptionOverview = record({
  ...stateFields,
  plans: listOf(parsePlan)("plans").or([]),
  canAutorenew: flag("autorenew_supported").or(false),
  fractionScale: whole(scaleOf),
  parts: whole((wire) => readBalanceParts(wire) ?? undefined).orNull,
});

export type WalletBalance = Parsed<typeof parseWalletBalance>;
export const parseWalletBalance = record({
  /** Null: it couldn't be read, which is not the same as nothing left. */
  total: tokensAt("balance").orNull,
  parts: whole((wire) => readBalanceParts(wire) ?? undefined).orNull,
  /** In whole tokens; null: the viewer set none. Absent: this service has neither thresholds nor promo codes. */
  lowBalanceThreshold: number("low_balance_threshold").nullable,
  /** Absent: there are no subscriptions for the viewer. */
  subscription: kind(parseSubscriptionState, (sent) => sent !== undefined)("subscription").nullable,
});

export type TokenPackage = Parsed<typeof parsePackage>;
const parsePackage = record({
  ...planRef,
  tokens: number("tokens"),
  price: kind(parsePrice)("price").orNull,
});

export const parsePackages = record({
  items: listOf(parsePackage)("items").or([]),
  fractionScale: whole(scaleOf),
});

export type CurrencyItem = Parsed<typeof parseCurrency>;
const parseCurrency = record({
  currency: filledText("currency"),
  /** Who can take the money: CLOUD_PAYMENTS, UZUM, PAYME, APPLE, GOOGLE … */
  acquirings: listOf(asText)("acquirings").or([]),
});

export const parseCurrencyOptions = record({
  items: listOf(parseCurrency)("items").or([]),
  /** Of the viewer's profile. */
  selected: filledText("selected").orNull,
});

const orderFields = {
  currency: filledText("currency"),
  currencyAmount: number("currency_amount"),
  amount: tokensAt("amount"),
};

export type PurchaseEstimate = Parsed<typeof parsePurchaseEstimate>;
export const parsePurchaseEstimate = record({
  ...orderFields,
  taxRatePercent: kind((sent) => asText(sent) ?? asNumber(sent))("tax_rate_percent").orNull,
  taxAmount: number("tax_amount").orNull,
  package: kind(parsePlanRef)("package").orNull,
});

const linkFields = {
  paymentUrl: filledText("payment_url").orNull,
  expiresAt: serverTime("expires_at").orNull,
};

export type PaymentLink = Parsed<typeof parsePaymentLink>;
export const parsePaymentLink = record(linkFields);

export type CreatedPurchase = Parsed<typeof parseCreatedPurchase>;
export const parseCreatedPurchase = record({
  paymentId: exactId("payment_id"),
  ...linkFields,
  ...orderFields,
});

export const parseSubscriptionPayment = record({
  paymentId: exactId("payment_id"),
  purchaseKind: oneOf(...PURCHASE_KINDS)("purchase_kind"),
  plan: kind(parsePlanRef)("plan").orNull,
  currency: filledText("currency"),
  currencyAmount: number("currency_amount"),
  ...linkFields,
});

const paymentIn = (scale: number) =>
  record({
    id: exactId("payment_id"),
    /** CREATED, PAID, REFUNDED, EXPIRED, or a state that is newer than this client. */
    status: text("status").or(""),
    createdAt: serverTime("created_at").orNull,
    currency: filledText("currency").or(""),
    currencyAmount: number("currency_amount").orNull,
    refundedCurrencyAmount: number("refunded_currency_amount").orNull,
    refundedAt: serverTime("refunded_at").orNull,
    amount: tokensAt("amount", scale).orNull,
    /** Such as a masked card number. */
    payer: filledText("payer").orNull,
    hasDocument: flag("has_document").or(false),
  });
export type Payment = Parsed<ReturnType<typeof paymentIn>>;

export type PaymentPage = Parsed<typeof parsePaymentPage>;
export const parsePaymentPage = record({
  total: number("total").or(0),
  fractionScale: whole(scaleOf),
  /** Newest first. */
  items: whole((wire) => listOf(paymentIn(scaleOf(wire)))("items").take(wire)),
});

/** One text for all, or one for each language. */
export type AppName = string | Readonly<Record<string, string>>;
const appName = kind((sent): AppName | null => {
  const texts = Object.entries(asRecord(sent) ?? {}).filter((entry): entry is [string, string] => {
    return typeof entry[1] === "string";
  });
  return asText(sent) ?? (texts.length ? Object.fromEntries(texts) : null);
});
const parseNamedApp = record({ name: appName("name") });
const parseInstallation = record({ id: id("id"), name: text("name").or("") });

const entryIn = (scale: number) =>
  record({
    id: exactId("id"),
    direction: oneOf("DEBIT", "CREDIT")("direction"),
    /** What it was for; null for a plain cost. */
    creditKind: filledText("credit_kind").orNull,
    /** What cost it: AI, APPLICATION, STORAGE, DOMAIN. */
    resourceKind: filledText("resource_kind").orNull,
    installation: kind(parseInstallation)("installation").orNull,
    createdAt: serverTime("created_at").orNull,
    comment: text("comment").or(""),
    amount: tokensAt("amount", scale).orNull,
    balanceAfter: tokensAt("balance_after", scale).orNull,
    /** ABUSE, CHARGEBACK, TERMS_VIOLATION, OTHER. */
    fineReason: filledText("fine_reason").orNull,
    promoCode: kind((sent) => asText(asRecord(sent)?.code))("promo_code").orNull,
    appPurchase: kind(
      record({
        /** FORK: the app was copied. */
        kind: filledText("kind").orNull,
        app: kind(parseNamedApp)("app").orNull,
      }),
    )("app_purchase").orNull,
    transferredApps: kind((sent) => listOf(parseNamedApp)("items").take(asRecord(sent) ?? {}))(
      "app_transfer",
    ).or([]),
  });
/** One line of the wallet's history. */
export type LedgerEntry = Parsed<ReturnType<typeof entryIn>>;

export type HistoryPage = Parsed<typeof parseHistoryPage>;
export const parseHistoryPage = record({
  /** How many there are in the time that was asked for. */
  total: number("total"),
  fractionScale: whole(scaleOf),
  /** Newest first. */
  transactions: whole((wire) => listOf(entryIn(scaleOf(wire)))("transactions").take(wire)),
});

const upcomingIn = (scale: number) => {
  const total = kind(record({ amount: tokensAt("amount", scale) }));
  return record({
    total: total("total").orNull,
    perPeriod: number("per_period").or(1),
    periodUnit: kind((sent) => PERIODS.find((unit) => unit === asText(sent)?.toUpperCase()))("period_unit")
      .orNull,
    installations: listOf(
      record({
        installation: kind(parseInstallation)("installation"),
        isStopped: flag("is_stopped").or(false),
        total: total("total").orNull,
      }),
    )("installations").or([]),
  });
};
const PERIODS = ["HOUR", "DAY", "WEEK", "MONTH"] as const;

/** What the running apps will cost. */
export type UpcomingDebits = Parsed<ReturnType<typeof upcomingIn>>;
export const parseUpcomingDebits = (answer: unknown) => upcomingIn(scaleOf(asRecord(answer)))(answer);

export type RenewalAttempt = Parsed<typeof parseRenewalAttempt>;
export const parseRenewalAttempt = record({
  /** The bank has not answered yet: whatever the outcome says, nothing is paid. */
  isInProgress: flag("in_progress").or(false),
  /** PAID, INSUFFICIENT_FUNDS, DECLINED, CARD_ERROR … */
  outcome: filledText("outcome").orNull,
  reason: filledText("reason").orNull,
  isCardForgotten: flag("card_forgotten").or(false),
});

export type PromoReward = Parsed<typeof parsePromoReward>;
export const parsePromoReward = record({
  isSubscription: kind((sent) => sent === "SUBSCRIPTION_PLAN")("reward_kind"),
  /** In whole tokens. */
  bonus: number("bonus").or(0),
  subscription: kind(
    record({
      planName: kind((sent) => asText(asRecord(sent)?.name))("plan").or(""),
      hasStarted: flag("started").or(false),
      startsAt: serverTime("starts_at").orNull,
      endsAt: serverTime("ends_at").orNull,
    }),
  )("subscription").orNull,
});
