import { extractErrorCode } from "@/shared/lib/http/errors";
import { noLineText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

const SHARED_ERRORS = {
  NOT_GROUP_CHAT: "Этот чат ещё переводится в новый вид — попробуйте позже.",
  THREAD_NOT_FOUND: "Чат не найден — возможно, вы больше не состоите в нём.",
};

const BOT_ERRORS = {
  UNKNOWN_DIGITAL_USERS: "Приложение не найдено — возможно, его удалили. Обновите список и повторите.",
  DIGITAL_USER_ACCESS_DENIED:
    "Этот бот вам недоступен — добавить его может только тот, кому открыто его приложение.",
  DIGITAL_USERS_ADDING_DISABLED: "Владелец запретил добавлять этого бота в чаты.",
  DIGITAL_USERS_TEMPORARILY_UNAVAILABLE: "Приложение временно недоступно — попробуйте позже.",
};

const INVITE_ERRORS: Record<string, string> = {
  ...SHARED_ERRORS,
  ...BOT_ERRORS,
  NOTHING_TO_INVITE: "Выберите, кого пригласить.",
  ALREADY_MEMBER: "Все выбранные уже в чате.",
  ACCESS_DENIED: "Приглашать в чат могут администраторы и владелец.",
  YOU_BLOCKED_USER: "Вы заблокировали собеседника — пригласить в этот чат нельзя.",
  BLOCKED_BY_USER: "Кто-то из выбранных ограничил добавление в чаты — измените список.",
  TITLE_REQUIRED: "Название не может состоять из одних пробелов.",
  TITLE_TOO_LONG: "Название длиннее 255 символов.",
  UNKNOWN_USER: "Пользователь не найден — обновите список и повторите.",
  SYSTEM_CHAT_READ_ONLY: "В системный чат приглашать нельзя.",
};

const CONVERSION_ERRORS: Record<string, string> = {
  ...SHARED_ERRORS,
  OWNER_ONLY: "Перенести чат в команду может только его владелец.",
  USER_NOT_IN_STREAM:
    "В чате есть приложение не из этой команды — добавить его в команду может только администратор команды.",
  CHAT_STREAM_LOCATION_MISMATCH:
    "Команда в другой юрисдикции — выберите команду той же юрисдикции, что и чат.",
  CHAT_HAS_ACTIVE_CALL: "В чате идёт звонок — превратите чат после его окончания.",
  TITLE_REQUIRED: "Укажите название чата.",
  TITLE_TOO_LONG: "Название длиннее 255 символов.",
  INVALID_STATUS_ID: "Такого статуса в команде нет — выберите другой.",
  INVALID_STREAM_ID: "Выберите команду.",
  STREAM_NOT_FOUND: "Команда не найдена или вы в ней не состоите.",
  SYSTEM_CHAT_READ_ONLY: "Системный чат превратить нельзя.",
  INTERNAL_ERROR: "Сервер не довёл превращение — повторите.",
};

const ROLE_ERRORS: Record<string, string> = {
  ...SHARED_ERRORS,
  ...BOT_ERRORS,
  ACCESS_DENIED: "Недостаточно прав — действие доступно администраторам чата.",
  CANNOT_MODIFY_ADMIN: "Изменить или удалить другого администратора может только владелец чата.",
  OWNER_ONLY: "Передать владение может только владелец чата.",
  OWNER_CANNOT_LEAVE: "Владелец не может выйти из чата — сначала передайте владение другому участнику.",
  ROLES_NOT_ALLOWED: "У личного чата нет ролей.",
  OWNER_NOT_MEMBER: "Новым владельцем может стать только участник чата.",
  ADMIN_NOT_MEMBER: "Администратором можно назначить только участника чата.",
  INVALID_ADMIN_IDS: "Некорректный список администраторов.",
  INVALID_OWNER_ID: "Некорректный идентификатор нового владельца.",
  BLOCKED_BY_USER: "Кто-то из выбранных пользователей ограничил добавление в чаты — измените список.",
  USER_NOT_IN_STREAM:
    "Позвать в чат человека не из команды может только администратор команды — попросите его.",
  DIGITAL_USERS_CONFLICT: "Не удалось изменить приложения чата — повторите действие.",
  INVALID_DIGITAL_USER_IDS: "Не удалось изменить приложения чата — повторите действие.",
  DIGITAL_USER_CANNOT_OWN: "Владельцем чата может быть только человек.",
};

function textOf(errors: Record<string, string>, error: unknown, fallback: string): string {
  const code = extractErrorCode(error);
  const text = code && Object.hasOwn(errors, code) ? errors[code] : undefined;
  return text ? translate(text) : (noLineText(error) ?? fallback);
}

/** Each takes the text for any other failure, translated already. */
export const chatInviteErrorText = (error: unknown, fallback: string) =>
  textOf(INVITE_ERRORS, error, fallback);
export const conversionErrorText = (error: unknown, fallback: string) =>
  textOf(CONVERSION_ERRORS, error, fallback);
export const chatRoleErrorMessage = (error: unknown, fallback: string) =>
  textOf(ROLE_ERRORS, error, fallback);
