import { ApiError } from "@/shared/lib/http/ApiError";

export const USERNAME_RULE = "От 8 до 32 символов: латинские буквы, цифры и _";

export const normalizeUsername = (typed: string) => typed.trim().replace(/^@+/, "").toLowerCase();
export const isValidUsername = (username: string) => /^[a-z0-9_]{8,32}$/.test(username);

export function usernameErrorText(error: unknown): string {
  const code = error instanceof ApiError ? error.errorCode : null;
  if (code === "USERNAME_INVALID") return USERNAME_RULE;
  if (code === "USERNAME_TAKEN") return "Этот username занят";
  return "Не удалось сохранить username. Попробуйте ещё раз";
}
