import { translate } from "@/shared/lib/i18n/translate";

const BLOCK_TEXTS: ReadonlyMap<string, string> = new Map([
  ["YOU_BLOCKED_USER", "Вы заблокировали собеседника — разблокируйте, чтобы продолжить"],
  ["BLOCKED_BY_USER", "Пользователь ограничил переписку"],
]);

/** Null for codes that tell of no block. */
export function blockErrorMessage(code: string | null | undefined): string | null {
  const text = BLOCK_TEXTS.get(code?.trim().toUpperCase() ?? "");
  return text === undefined ? null : translate(text);
}
