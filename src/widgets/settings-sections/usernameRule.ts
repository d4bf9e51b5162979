/*
 * Holds the username rule: cleaning, checking and the texts for what the service refuses.
 */
import { ApiError } from "@/shared/lib/http/ApiError";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

export const USERNAME_RULE = "От 8 до 32 символов: латинские буквы, цифры и _";

export const normalizeUsername = (typed: string) => typed.trim().replace(/^@+/, "").toLowerCase();
export const isValidUsername = (username: string) => /^[a-z0-9_]{8,32}$/.test(username);

/**
 * Two known codes have their own text; the rest goes to failureText.
 */
export function usernameErrorText(error: unknown): string {
  const code = error instanceof ApiError ? error.errorCode : null;
  if (code === "USERNAME_INVALID") return translate(USERNAME_RULE);
  if (code === "USERNAME_TAKEN") return translate("Этот username занят");
  return failureText(error, translate("Не удалось сохранить username. Попробуйте ещё раз"));
}
