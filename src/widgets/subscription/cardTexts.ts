import { isStoreChannel } from "@/entities/billing/acquirings";
import type {
  RenewalAttempt,
  SubscriptionPlan,
  SubscriptionState,
  SubscriptionTerm,
  WaitingTerm,
} from "@/entities/billing/records";
import { waitingTermDays } from "@/entities/billing/subscription";
import { formatAutorenewPrice } from "@/entities/billing/subscriptionTexts";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import { formatMoney } from "@/shared/lib/money/formatMoney";
import { makeMoney } from "@/shared/lib/money/money";

const DAY_MS = 86_400_000;

/** "до 5 марта · ещё 3 дня"; the last hours are a day too. */
export function termRemainingText({ startsAt, endsAt }: SubscriptionTerm, now: number): string {
  // By a clock that is late a new term of 30 days would have 31.
  const left = endsAt - Math.max(startsAt, now);
  const count = Math.max(1, Math.ceil(left / DAY_MS));
  const date = translate("до {{date}}", { date: formatBillingDate(endsAt, now) });
  return `${date} · ${translate("ещё {{count}} день", { count })}`;
}

/** Null where nothing has to be said. */
export function autorenewStatusText(
  { autorenew, waiting }: Pick<SubscriptionState, "autorenew" | "waiting">,
  { channel, endsAt }: SubscriptionTerm,
  now: number,
): string | null {
  if (channel === "APPLE") return translate("Продление и отмена — в App Store");
  if (channel === "GOOGLE") return translate("Продление и отмена — в Google Play");
  if (!autorenew) return translate("Не удалось загрузить автопродление");
  if (autorenew.isOn) {
    const { cardMask: card } = autorenew;
    // After a term that was paid ahead the card is charged on another day, which nobody tells yet.
    const isPaidAhead = waiting.some(({ source }) => source === "PAYMENT");
    const price = isPaidAhead ? null : formatAutorenewPrice(autorenew);
    const date = formatBillingDate(endsAt, now);
    if (!card) return translate("Автопродление включено");
    return price
      ? translate("Продлится {{date}}: спишем {{price}} с карты {{card}}", { date, price, card })
      : translate("Автопродление картой {{card}}", { card });
  }
  return waiting.length > 0 ? null : translate("Срок не продлится сам — после него приложения остановятся");
}

/** An app store renews its own terms. */
export const canDisableAutorenew = (
  { autorenew }: Pick<SubscriptionState, "autorenew">,
  { channel }: SubscriptionTerm,
) => !isStoreChannel(channel) && autorenew?.isOn === true;

export function waitingTermText(
  { expectedStartsAt, plan, source }: WaitingTerm,
  { autorenew }: Pick<SubscriptionState, "autorenew">,
  now: number,
): string {
  if (expectedStartsAt !== null) {
    const date = formatBillingDate(expectedStartsAt, now);
    return translate("«{{plan}}» с {{date}}", { plan: plan.name, date });
  }
  return autorenew?.isOn && source !== "PAYMENT"
    ? translate("«{{plan}}» — когда автопродление прекратится", { plan: plan.name })
    : translate("«{{plan}}» после текущего срока", { plan: plan.name });
}

/** Where it comes from, how long it is and what is in it. */
export function waitingTermFacts(term: WaitingTerm, fractionScale: number): (string | null)[] {
  const count = waitingTermDays(term);
  const tokens = formatMoney(makeMoney(term.tokens, term.tokensFractions, fractionScale));
  return [
    waitingTermSourceText(term),
    count === null ? null : translate("{{count}} день", { count }),
    translate("токенов: {{tokens}}", { tokens }),
  ];
}

function waitingTermSourceText({ isPaused, source }: WaitingTerm): string {
  if (source === "PAYMENT") return translate("оплачен");
  return translate(isPaused ? "остаток приостановленного" : "бонусный");
}

/** What beginning a waiting term at once does to the one that runs. */
export function activationConsequencesText(
  {
    limits,
    plans,
    term,
  }: Pick<SubscriptionState, "limits" | "term"> & { plans: readonly SubscriptionPlan[] },
  { plan }: WaitingTerm,
): string {
  if (!term) return translate("Срок начнётся сразу.");
  const begins = translate(
    "Срок начнётся сразу, а «{{current}}» приостановится: оставшиеся дни и несгоревшие токены подписки встанут в очередь первыми и продолжатся позже.",
    { current: term.plan.name },
  );
  const next = plans.find(({ id }) => id === plan.id);
  if (!next) {
    const warning = translate(
      "Если «{{plan}}» разрешает меньше приложений одновременно, чем сейчас (до {{value}}), лишние остановятся.",
      { plan: plan.name, value: limits.maxRunningApps },
    );
    return `${begins} ${warning}`;
  }
  if (next.maxRunningApps >= limits.maxRunningApps) return begins;
  const warning = translate(
    "У «{{plan}}» предел — до {{value}} приложений одновременно: лишние остановятся.",
    { plan: plan.name, value: next.maxRunningApps },
  );
  return `${begins} ${warning}`;
}

/** How charging the card again has ended. */
export function renewalAttemptText({
  isCardForgotten,
  isInProgress,
  outcome,
  reason,
}: RenewalAttempt): string {
  if (isInProgress) return translate("Банк отвечает долго — итог придёт в системный чат.");
  if (isCardForgotten || outcome === "CARD_ERROR") {
    return translate(
      "Карта отвязана. Оплатите следующий срок по ссылке — и привяжите карту заново галочкой автопродления.",
    );
  }
  if (outcome === "PAID") return translate("Списано — подписка продлена.");
  const refusal =
    outcome === "INSUFFICIENT_FUNDS"
      ? translate("Не хватило денег на карте.")
      : outcome === "DECLINED"
        ? translate("Банк отклонил списание.")
        : null;
  if (!refusal) return translate("Не получилось. Попробуйте ещё раз");
  return reason ? `${refusal} ${reason}` : refusal;
}
