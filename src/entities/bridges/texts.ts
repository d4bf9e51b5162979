/*
 * Turns error codes of failed bridge requests into sentences for the user. Each table belongs to
 * one kind of action, because the same code can need other words: ACCESS_DENIED speaks of members
 * in one and of the picture in another. `textsFrom` binds a table to a lookup, and the three
 * exported functions are those lookups.
 */
import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";

type Texts = Partial<Record<string, string>>;

/**
 * This name and CONNECTOR_ERROR serve as shorthand keys in the tables below, so they must equal
 * the error codes: renaming the constant would silently lose the text.
 */
const BRIDGE_NOT_FOUND = "Мост не найден или у вас больше нет доступа";
const MEMBERS_UNCHANGED = "Не удалось изменить состав";
const CONNECTOR_ERROR = "Приложение моста не приняло нажатие — попробуйте позже";

const MEMBERS_ERRORS: Texts = {
  MEMBER_ROLE_FORBIDDEN: "Назначать администраторов и менять роли может только владелец моста",
  ACCESS_DENIED: "Состав моста меняют его администраторы и владелец",
  OWNER_IMMUTABLE: "Владельца моста нельзя убрать",
  MEMBER_NOT_FOUND: "Этого участника уже нет в мосте",
  USER_NOT_FOUND: "Пользователь не найден",
  UNKNOWN_DIGITAL_USERS: "Это приложение нельзя добавить в мост",
  INVALID_ROLE: MEMBERS_UNCHANGED,
  INVALID_USER_IDS: MEMBERS_UNCHANGED,
  NOTHING_TO_UPDATE: MEMBERS_UNCHANGED,
  BRIDGE_NOT_FOUND,
};

const AVATAR_ERRORS: Texts = {
  AVATAR_TOO_LARGE: "Файл больше 5 МБ",
  INVALID_AVATAR: "Файл не похож на изображение",
  AVATAR_SOURCE_CONFLICT: "Не удалось сохранить изображение",
  ACCESS_DENIED: "Изображение моста меняют его администраторы и владелец",
  BRIDGE_NOT_FOUND,
};

const BUTTON_ERRORS: Texts = {
  CONNECTOR_ERROR,
  CONNECTOR_UNREACHABLE: CONNECTOR_ERROR,
  CONNECTOR_NOT_CONFIGURED: "Приложение моста ещё не настроено",
  INSTALLATION_STOPPED: "Приложение моста остановлено",
  BUTTON_ID_REQUIRED: "Кнопка больше не действует",
  BRIDGE_NOT_FOUND,
};

/** Null for what has no text here: the screen then says what didn't happen. */
const textsFrom = (texts: Texts) => (error: unknown) => {
  // Errors that aren't an `ApiError`, such as a thrown TypeError, and codes missing from the table
  // both end as undefined here.
  const text = error instanceof ApiError ? texts[error.errorCode ?? ""] : undefined;
  // The tables hold the source strings; translating only now takes the language in use when the
  // error is shown, not when the module was loaded.
  return text ? translate(text) : null;
};

export const bridgeMembersErrorText = textsFrom(MEMBERS_ERRORS);
export const bridgeAvatarErrorText = textsFrom(AVATAR_ERRORS);
export const bridgeButtonErrorText = textsFrom(BUTTON_ERRORS);
