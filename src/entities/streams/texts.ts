import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";

type Texts = ReadonlyMap<string | null, string>;

const THREAD_STREAM_ERRORS: Texts = new Map([
  ["THREAD_ALREADY_IN_STREAM", "Чат уже есть в этой команде."],
  ["STATUS_NOT_IN_STREAM", "Этого статуса нет в выбранной команде."],
  ["STREAM_TEMPORARILY_UNAVAILABLE", "Сервер команды не ответил — повторите позже."],
  ["SERVICE_UNAVAILABLE", "Не удалось сохранить — повторите позже."],
  ["STREAM_NOT_FOUND", "Команда недоступна — её удалили или вы в ней не состоите."],
  ["THREAD_NOT_FOUND", "Чат недоступен — его удалили или скрыли."],
  ["INVALID_STREAM_ID", "Не удалось выбрать команду — повторите действие."],
  ["INVALID_STATUS_ID", "Не удалось выбрать статус — повторите действие."],
]);

export type ThreadStreamOperation = "add" | "remove" | "move" | "delete";

/** The same code means something else for each. */
const ERRORS_BY_OPERATION: Partial<Record<ThreadStreamOperation, Texts>> = {
  add: new Map([
    [
      "ACCESS_DENIED",
      "Добавлять чат в команду может администратор этой команды и команды, где чат уже есть.",
    ],
  ]),
  remove: new Map([
    ["ACCESS_DENIED", "Снять чат может только администратор этой команды."],
    ["THREAD_LAST_STREAM", "Это последняя команда чата. Чтобы убрать чат совсем, удалите его."],
  ]),
  delete: new Map([
    [
      "ACCESS_DENIED",
      "Чат есть и в других командах — удалить его может автор или администратор всех его команд. Снимите чат со своей команды.",
    ],
  ]),
};

/** Why a chat could not be put into a stream or taken out of it. The fallback is translated already. */
export function threadStreamErrorMessage(
  error: unknown,
  operation: ThreadStreamOperation,
  fallback: string,
): string {
  const code = extractErrorCode(error);
  const text = ERRORS_BY_OPERATION[operation]?.get(code) ?? THREAD_STREAM_ERRORS.get(code);
  return text ? translate(text) : fallback;
}
