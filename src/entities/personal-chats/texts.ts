import { blockErrorMessage } from "@/entities/users/texts";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

const BAD_SESSION = "Сессия личных сообщений недействительна. Обновите страницу.";
const NO_CHAT = "Чат не найден или был удалён.";
const CHAT_IS_BUSY = "Чат временно недоступен. Попробуйте ещё раз.";

const TEXTS: Readonly<Record<string, string>> = {
  MISSING_TOKEN: BAD_SESSION,
  INVALID_TOKEN: BAD_SESSION,
  INVALID_THREAD_ID: NO_CHAT,
  THREAD_NOT_FOUND: NO_CHAT,
  ACCESS_DENIED: "Нет доступа к этому чату.",
  OWNER_ONLY: "Удалить чат может только владелец",
  INVALID_TYPE: "Недопустимый тип чата.",
  TITLE_REQUIRED: "Введите название чата.",
  TITLE_TOO_LONG: "Название слишком длинное (максимум 255 символов).",
  PERSONAL_CHAT_REQUIRES_ONE_PARTICIPANT: "Личный чат создаётся ровно с одним собеседником.",
  PERSONAL_CHAT_NOT_UPDATABLE: "Личный чат нельзя переименовать или изменить состав.",
  INVALID_USER_IDS: "Некорректный список участников.",
  TEXT_REQUIRED: "Введите текст сообщения.",
  EMPTY_FILE: "Нельзя отправить пустой файл.",
  MESSAGE_NOT_FOUND: "Сообщение не найдено.",
  CANNOT_MODIFY_SYSTEM_MESSAGE: "Системное сообщение нельзя изменить.",
  NOTHING_TO_UPDATE: "Нет изменений для сохранения.",
  INVALID_CURSOR: "Не удалось загрузить историю сообщений.",
  DOCUMENT_NOT_FOUND: "Документ не найден.",
  ATTACHMENT_NOT_FOUND: "Вложение недоступно.",
  S3_ERROR: "Ошибка хранилища файлов. Попробуйте позже.",
  DB_ERROR: "Временная ошибка сервиса. Попробуйте ещё раз.",
  GLOBAL_USERS_DB_UNAVAILABLE: "Сервис личных сообщений временно недоступен.",
  CHAT_MEMBERS_UNSUPPORTED: "Личный чат с пользователем из другой юрисдикции пока недоступен.",
  STREAM_TEMPORARILY_UNAVAILABLE: CHAT_IS_BUSY,
  STREAM_REQUEST_TIMEOUT: CHAT_IS_BUSY,
  CHAT_JOIN_UNAVAILABLE: "Сейчас вступить не получилось, попробуйте ещё раз.",
};

const STATUS_TEXTS: Readonly<Record<number, string>> = {
  413: "Файл слишком большой для отправки. Сожмите его или загрузите по частям.",
  408: "Не удалось отправить: соединение слишком медленное. Проверьте сеть и повторите.",
};

/** What went wrong with a personal chat. The service's own words never get through. */
export function globalUsersErrorMessage(error: unknown, fallback = translate("Произошла ошибка")): string {
  const blocked = blockErrorMessage(extractErrorCode(error));
  if (blocked) return blocked;
  if (!(error instanceof ApiError)) return failureText(error, fallback);
  const text = STATUS_TEXTS[error.status] ?? TEXTS[error.errorCode ?? ""];
  return text ? translate(text) : fallback;
}
