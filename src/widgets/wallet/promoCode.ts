import { tokenCountText } from "@/entities/billing/amountText";
import { BillingRequestError, BillingUnavailableError, readRetryAfter } from "@/entities/billing/errors";
import type { PromoReward } from "@/entities/billing/records";
import { rateLimitText } from "@/entities/billing/texts";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { ApiError } from "@/shared/lib/http/ApiError";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

const PROMO_CODE_ERROR_TEXTS: ReadonlyMap<string | null, string> = new Map([
  ["PROMO_CODE_NOT_FOUND", "Такого промокода нет"],
  ["PROMO_CODE_EXPIRED", "Срок действия промокода истёк"],
  ["PROMO_CODE_ALREADY_ACTIVATED", "Вы уже применили этот промокод"],
  ["PROMO_CODE_EXHAUSTED", "Промокод закончился"],
  ["SUBSCRIPTION_PLAN_NOT_FOUND", "Этот промокод не подходит к вашему тарифу подписок"],
  ["PHONE_NOT_VERIFIED", "Промокод можно ввести после подтверждения номера телефона"],
]);

export function promoCodeErrorText(error: unknown): string {
  if (error instanceof BillingUnavailableError) return translate("Касса не отвечает");
  const isRefusal = error instanceof BillingRequestError;
  if (!isRefusal && !(error instanceof ApiError)) {
    return failureText(error, translate("Не получилось. Попробуйте ещё раз"));
  }
  const code = isRefusal ? error.code : error.errorCode;
  const known = PROMO_CODE_ERROR_TEXTS.get(code);
  if (known) return translate(known);
  if (code === "PROMO_CODE_RATE_LIMITED" || error.status === 429) {
    return rateLimitText(isRefusal ? error.retryAfter : readRetryAfter(error.headers));
  }
  return translate(
    !isRefusal && error.status === 404
      ? "Промокоды пока недоступны на этом сервере"
      : "Не получилось. Попробуйте ещё раз",
  );
}

export function promoRewardText({ bonus, isSubscription, subscription }: PromoReward): string {
  if (!isSubscription || !subscription) {
    return translate("На баланс начислено {{amount}}", { amount: tokenCountText(bonus) });
  }
  const { planName: plan, hasStarted, startsAt, endsAt } = subscription;
  if (hasStarted) {
    return endsAt === null
      ? translate("Подписка «{{plan}}» активна", { plan })
      : translate("Подписка «{{plan}}» активна до {{date}}", { plan, date: formatBillingDate(endsAt) });
  }
  return startsAt === null
    ? translate("Промо-срок «{{plan}}» начнётся после оплаченных сроков", { plan })
    : translate("Промо-срок «{{plan}}» начнётся {{date}} — после оплаченных сроков", {
        plan,
        date: formatBillingDate(startsAt),
      });
}
