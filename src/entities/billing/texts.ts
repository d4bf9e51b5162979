import { ApiError } from "@/shared/lib/http/ApiError";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { asNumber, asText } from "@/shared/lib/wire/fields";
import { BillingRequestError, BillingUnavailableError } from "./errors";
import { BILLING_ERROR_TEXTS, FAILED } from "./errorTexts";

const TRY_AGAIN = "Не получилось. Попробуйте ещё раз";

const CHANNEL_TEXTS: ReadonlyMap<unknown, string> = new Map([
  ["APPLE", "Подписка оформлена в App Store — управляйте ей там"],
  ["GOOGLE", "Подписка оформлена в Google Play — управляйте ей там"],
  ["SITE", "Подписка оформлена на сайте — управляйте ей там"],
]);

const RETRY_REFUSALS: ReadonlyMap<unknown, string> = new Map([
  ["AUTORENEW_OFF", "Автопродление выключено — продлите подписку оплатой по ссылке"],
  ["NEXT_SUBSCRIPTION_PAID", "Следующий срок уже оплачен"],
  ["SUBSCRIPTION_ENDED", "Подписка уже закончилась — оформите её снова"],
  ["NO_RETRYABLE_ATTEMPT", "Повторять пока нечего — списание не падало"],
  ["ATTEMPT_RUNNING", "Списание уже идёт — дождитесь его итога"],
]);

/** This server sells nothing: the route itself is missing. */
const isNotSoldHere = (error: unknown) => error instanceof ApiError && error.status === 404;

/** Why something in the wallet didn't work. */
export function billingErrorText(error: unknown): string {
  if (error instanceof BillingUnavailableError) return translate("Касса не отвечает");
  if (isNotSoldHere(error)) return translate("Покупка токенов пока недоступна на этом сервере");
  if (error instanceof ToldError && !(error instanceof AccessDeniedError)) return error.message;
  if (!(error instanceof BillingRequestError)) return translate(TRY_AGAIN);
  const special = specialErrorText(error);
  if (special) return special;
  const known = BILLING_ERROR_TEXTS.get(error.code);
  if (known) return translate(known);
  return error.serverMessage || translate(error.retryable ? TRY_AGAIN : FAILED);
}

function specialErrorText({ code, data, retryAfter }: BillingRequestError): string | null {
  switch (code) {
    case "SUBSCRIPTION_CHANNEL_CONFLICT":
      return storeChannelConflictText(data?.channel);
    case "SUBSCRIPTION_RETRY_NOT_AVAILABLE":
      return retryRefusalText(data?.reason);
    case "RENEWAL_RETRY_RATE_LIMITED":
      return rateLimitText(retryAfter);
    case "AMOUNT_BELOW_MINIMUM": {
      const [least, currency] = [asNumber(data?.min_currency_amount), asText(data?.currency)];
      if (least === null || currency === null) return translate("Сумма меньше минимальной для оплаты");
      const amount = formatMinorCurrency(least, currency);
      return translate("Сумма меньше минимальной для оплаты — от {{amount}}", { amount });
    }
    default:
      return null;
  }
}

/** Whether a button to try again makes sense. */
export function isRetryableBillingError(error: unknown): boolean {
  if (error instanceof BillingRequestError) return error.retryable;
  return !isNotSoldHere(error);
}

const GONE = new Set(["PAYMENT_EXPIRED", "PAYMENT_ALREADY_PAID", "PAYMENT_NOT_FOUND"]);

/** The payment can't be opened any more: how it stands has to be looked up. */
export const isPaymentGoneError = (error: unknown) =>
  error instanceof BillingRequestError && GONE.has(error.code);

export function billingErrorCode(error: unknown): string | null {
  if (error instanceof BillingRequestError) return error.code;
  return error instanceof ApiError ? error.errorCode : null;
}

export const storeChannelConflictText = (channel: unknown) =>
  translate(CHANNEL_TEXTS.get(channel) ?? "Подписка оформлена в другом месте — управляйте ей там");

const retryRefusalText = (reason: unknown) =>
  translate(RETRY_REFUSALS.get(reason) ?? "Повторить списание сейчас нельзя");

export const rateLimitText = (seconds: number | null) =>
  seconds === null
    ? translate("Слишком много попыток — попробуйте через минуту")
    : translate("Слишком много попыток — попробуйте через {{seconds}} с", { seconds });
