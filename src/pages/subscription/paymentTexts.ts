/*
 * Words the state of a payment as a label, a title and a sentence. The outcome decides first: paid
 * and expired return early, so the bank's word matters only to a payment that is still waiting.
 * Wording that depends on the kind of purchase sits in the maps at the end, with a general text
 * for kinds they don't hold.
 */
import type { BankOutcome } from "@/entities/billing/bankReturn";
import type { PendingSubscriptionPurchase } from "@/entities/billing/pendingSubscription";
import { formatClockTime } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import type { SubscriptionPaymentOutcome } from "./useSubscriptionPaymentOutcome";

interface PaymentTexts {
  label: string;
  title: string;
  text: string;
}

/** What the panel says of a payment. */
export function paymentTexts(
  { currency, currencyAmount, expiresAt, planName: plan, purchaseKind }: PendingSubscriptionPurchase,
  outcome: SubscriptionPaymentOutcome,
  bankOutcome: BankOutcome | null,
): PaymentTexts {
  if (outcome === "paid") {
    return {
      label: translate("Оплата прошла"),
      title: translate(PAID_TITLES.get(purchaseKind) ?? "Подписка оформлена"),
      text: translate("Состояние подписки ниже уже обновлено."),
    };
  }
  // From here on the payment isn't confirmed, so the title is the amount instead of a result.
  const title = formatMinorCurrency(currencyAmount, currency);
  // Puts the plan's name before a text that is already translated: a plan named "Pro" gives
  // "«Pro». " and then the text.
  const about = (text: string) => `${translate("«{{plan}}»", { plan })}. ${text}`;
  if (outcome === "expired") {
    return {
      label: translate("Срок ссылки истёк"),
      title,
      text: about(
        translate("Если вы успели оплатить, подписка обновится сама. Если нет — оформите её снова."),
      ),
    };
  }
  // Carries its own leading space and full stop, so it can be appended as it is. A link without an
  // expiry adds nothing.
  const validUntil =
    expiresAt === null
      ? ""
      : ` ${translate("Ссылка на оплату действует до {{time}}", { time: formatClockTime(expiresAt) })}.`;
  // The outcome is still "waiting" here, so the text offers the form again and keeps the link's
  // deadline.
  if (bankOutcome === "fail") {
    const refusal = translate(
      "Банк не принял платёж или форма закрыта без оплаты. Деньги не списаны — форму можно открыть снова.",
    );
    return { label: translate("Оплата не прошла"), title, text: about(refusal) + validUntil };
  }
  return {
    label: translate(bankOutcome === "success" ? "Ждём подтверждение оплаты" : "Ждём оплату"),
    title,
    text: about(translate(AWAITED_TEXTS.get(purchaseKind) ?? START_TEXT, { plan })) + validUntil,
  };
}

/**
 * The function above reads these maps only when called, by which time the module has finished
 * loading.
 */
const PAID_TITLES: ReadonlyMap<string, string> = new Map([
  ["UPGRADE", "План повышен"],
  ["PREPAY", "Следующий срок оплачен"],
]);

const START_TEXT = "Как только банк подтвердит оплату, подписка «{{plan}}» начнётся.";
const AWAITED_TEXTS: ReadonlyMap<string, string> = new Map([
  ["UPGRADE", "Как только банк подтвердит оплату, план сменится на «{{plan}}»."],
  ["PREPAY", "Как только банк подтвердит оплату, следующий срок «{{plan}}» встанет в очередь."],
]);
