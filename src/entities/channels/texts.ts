import { ApiError } from "@/shared/lib/http/ApiError";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { asFilledText, asRecord } from "@/shared/lib/wire/fields";

const ERRORS: Partial<Record<string, string>> = {
  NO_LOCATION: "Для команды не задан регион подключений — обратитесь к администратору.",
  ACCESS_DENIED: "Недостаточно прав для этого действия с каналом.",
  UNKNOWN_ROLE: "Роль не распознана. Обновите страницу и попробуйте снова.",
};

/** Why something was not done to a channel; `failure` when nobody knows. */
export function channelErrorText(error: unknown, failure: string): string {
  const body = error instanceof ApiError ? asRecord(error.body) : null;
  const code = [body?.error_code, body?.code, body?.error].map(asFilledText).find(Boolean);
  const text = code && ERRORS[code];
  return text ? translate(text) : failureText(error, translate(failure));
}
