/*
 * Turns a failed bot action into a translated sentence by its error code; an unlisted or absent
 * code gets the caller's fallback.
 */
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";

const TEXTS: Record<string, string> = {
  NAME_TOO_LONG: "Имя длиннее 100 символов",
  ACCESS_DENIED: "Управлять ботом может владелец или администратор приложения",
  NOT_FOUND: "Бот не найден — возможно, его уже удалили",
};

export const botErrorText = (error: unknown, fallback: string) =>
  translate(TEXTS[extractErrorCode(error) ?? ""] ?? fallback);
