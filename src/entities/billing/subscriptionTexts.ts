import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import type { PlanPurchase, Price, PurchaseKind, SubscriptionState, SubscriptionTerm } from "./records";
import { storeChannelConflictText } from "./texts";

const STORE_LABELS: ReadonlyMap<string, string> = new Map([
  ["APPLE", "Куплена в App Store"],
  ["GOOGLE", "Куплена в Google Play"],
]);

const SOURCE_LABELS: ReadonlyMap<string, string> = new Map([
  ["PROMO_CODE", "Промо-срок по промокоду"],
  ["WELCOME", "Приветственный срок"],
  ["GRANT", "Срок назначен платформой"],
]);

/** Where a term comes from; null for one that was simply paid. */
export function subscriptionSourceLabel({
  channel,
  source,
}: Pick<SubscriptionTerm, "channel" | "source">): string | null {
  const store = STORE_LABELS.get(channel);
  if (store) return translate(store);
  if (source === "PAYMENT") return null;
  const label = SOURCE_LABELS.get(source) ?? (channel === "BONUS" ? "Срок без оплаты" : null);
  return label && translate(label);
}

/** Why a plan can't be bought now. */
export function subscriptionRefusalText({ channel, refusal }: PlanPurchase): string {
  switch (refusal) {
    case "SUBSCRIPTION_NEXT_ALREADY_PAID":
      return translate("Следующий срок уже оплачен");
    case "SUBSCRIPTION_CHANNEL_CONFLICT":
      return storeChannelConflictText(channel);
    case "SUBSCRIPTION_PRICE_NOT_SET":
      return translate("В этой валюте план не продаётся");
    default:
      return translate("Сейчас недоступен");
  }
}

export function purchaseKindActionLabel(kind: PurchaseKind, isCurrentPlan: boolean): string {
  if (kind === "START") return translate("Оформить");
  if (kind === "UPGRADE") return translate("Перейти сейчас");
  return translate(isCurrentPlan ? "Продлить заранее" : "Со следующего срока");
}

/** "5 марта, 09:05". */
export const formatBillingDateTime = (time: number) =>
  formatDate(time, { day: "numeric", month: "long", hour: "2-digit", minute: "2-digit" });

/** "5 мар., 09:05"; empty without a time. */
export const formatPaymentDateTime = (time: number | null) =>
  time === null
    ? ""
    : formatDate(time, { day: "numeric", month: "short", hour: "2-digit", minute: "2-digit" });

export const formatPlanPrice = (price: Price | null) =>
  price && formatMinorCurrency(price.currencyAmount, price.currency);

export function formatAutorenewPrice(autorenew: SubscriptionState["autorenew"]): string | null {
  if (!autorenew?.currency || autorenew.currencyAmount === null) return null;
  return formatMinorCurrency(autorenew.currencyAmount, autorenew.currency);
}
