/*
 * Turns a failed attempt to link two chats into words for the user, and tells apart the one
 * failure that means the link is gone anyway. Both functions go by the code that extractErrorCode
 * finds in the error and ignore the rest of it.
 */
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";

const RELATION_ERRORS: ReadonlyMap<string, string> = new Map([
  ["SELF_RELATION_NOT_ALLOWED", "Нельзя связать чат с самим собой."],
  ["RELATION_SIDE_NOT_ALLOWED", "Чат вдвоём и системный чат связывать нельзя."],
  ["RELATION_SIDE_NOT_FOUND", "Место недоступно — оно удалено или у вас нет права в нём писать."],
  ["BRIDGE_THREAD_NOT_FOUND", "Мост не знает этого диалога — обновите список."],
  ["CONNECTOR_NOT_CONFIGURED", "У приложения моста не настроен адрес — связь поставить нельзя."],
  ["CONNECTOR_UNREACHABLE", "Мост не отвечает — попробуйте позже."],
  ["CONNECTOR_ERROR", "Мост отклонил связь — попробуйте позже."],
  ["RELATION_SIDE_TEMPORARILY_UNAVAILABLE", "Сервер другой юрисдикции не ответил — повторите."],
  ["SERVICE_UNAVAILABLE", "Связи временно недоступны — повторите позже."],
  ["INVALID_RELATION_SIDES", "Не удалось связать — повторите действие."],
]);

export function relationErrorMessage(error: unknown, fallback: string): string {
  // An error without a code, or with one the map lacks, ends at the fallback. That goes through
  // translate as well, so callers pass it untranslated.
  return translate(RELATION_ERRORS.get(extractErrorCode(error) ?? "") ?? fallback);
}

/** Somebody else has removed it already, which is what was asked for. */
export function isRelationGoneError(error: unknown): boolean {
  return extractErrorCode(error) === "RELATION_NOT_FOUND";
}
