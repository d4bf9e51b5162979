/*
 * Words a domain's errors and its present state. An error is looked up by its code here first and
 * otherwise left to the general texts for apps. The state comes from the expiry of an uploaded
 * certificate or, failing that, from how far the issue and activation have got.
 */
import { domainKind, isBilledDomain } from "@/entities/apps/domains";
import type { AppDomain } from "@/entities/apps/records";
import { appsErrorText } from "@/entities/apps/texts";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { formatDetailDate } from "./detailTexts";

export const INVALID_DOMAIN = "Такого домена быть не может — проверьте написание";

/**
 * Kept untranslated; the translation is made when an error is shown, not when the module loads.
 */
const ERRORS: Record<string, string> = {
  INVALID_DOMAIN,
  DOMAIN_ALREADY_EXISTS: "Этот домен уже подключён к приложению",
  DOMAIN_NOT_FOUND: "Домен не найден — возможно, его уже отключили",
  INVALID_CERTIFICATE: "Сертификат или ключ не подходит — нужны тексты в формате PEM",
};

export function domainErrorText(error: unknown): string {
  // An error without a code looks up a key that the table lacks, and so gets the general text.
  const text = ERRORS[extractErrorCode(error) ?? ""];
  return text ? translate(text) : appsErrorText(error, translate("Не удалось изменить домен"));
}

interface DomainState {
  text: string;
  /** The domain's owner has to do something. */
  isWaiting: boolean;
}

export function domainState(domain: AppDomain, now = Date.now()): DomainState {
  const { issueState, certificateExpiresAt, activatedAt } = domain;
  // Here the date alone decides, and the issue state isn't looked at. An uploaded certificate with
  // no known end goes on to the switch.
  if (domainKind(domain) === "uploaded" && certificateExpiresAt !== null) {
    const date = formatDetailDate(certificateExpiresAt);
    // At the very millisecond of its expiry a certificate still counts as working.
    return certificateExpiresAt < now
      ? { text: translate("Сертификат истёк {{date}}", { date }), isWaiting: true }
      : { text: translate("Работает, сертификат до {{date}}", { date }), isWaiting: false };
  }
  switch (issueState) {
    case "AWAITING_ACTIVATION":
      return {
        text: translate("Добавьте запись DNS и активируйте — с этого дня домен платный"),
        isWaiting: true,
      };
    case "DNS_NOT_CONFIGURED":
      return { text: translate("Домен ещё не указывает на приложение"), isWaiting: true };
    case "ISSUE_FAILED":
      return { text: translate("Не удалось выпустить сертификат"), isWaiting: true };
    // Takes every other issue state, a missing one included, as working.
    default: {
      // A billed domain without an activation time has no date to show, so it reads as plainly
      // working.
      const isBilled = isBilledDomain(domain) && activatedAt !== null;
      const date = isBilled ? formatDetailDate(activatedAt) : "";
      return {
        text: isBilled ? translate("Работает, оплачивается с {{date}}", { date }) : translate("Работает"),
        isWaiting: false,
      };
    }
  }
}
