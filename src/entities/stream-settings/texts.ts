import { digitalUserAddErrorText } from "@/entities/apps/digitalUserAddErrorText";
import { uploadErrorText } from "@/entities/uploads/texts";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";

const SAVE_ERRORS: ReadonlyMap<string | null, string> = new Map([
  ["NAME_REQUIRED", "Название не может быть пустым"],
  ["DIGITAL_USERS_TEMPORARILY_UNAVAILABLE", "Приложение временно недоступно — попробуйте позже."],
]);

/** The fallback is translated already. */
export function streamSaveErrorText(
  error: unknown,
  botNameOf: (id: string) => string | undefined,
  fallback: string,
): string {
  const refusal = digitalUserAddErrorText(error, botNameOf);
  if (refusal) return refusal;
  const text = SAVE_ERRORS.get(extractErrorCode(error));
  if (text) return translate(text);
  return isNameTaken(error) ? translate("Команда с таким названием уже существует") : fallback;
}

export const isNameTaken = (error: unknown): boolean => error instanceof ApiError && error.status === 409;

const AVATAR_ERRORS: ReadonlyMap<string | null, string> = new Map([
  ["AVATAR_TOO_LARGE", "Изображение больше 5 МБ — выберите файл поменьше."],
  ["UNSUPPORTED_AVATAR_FORMAT", "Неподдерживаемый формат — подойдут PNG, JPEG, GIF или WebP."],
  ["INVALID_AVATAR_FILE", "Файл не читается — выберите другое изображение."],
  ["INVALID_AVATAR_URL", "Некорректная ссылка на изображение."],
  ["AVATAR_FETCH_FAILED", "Не удалось скачать изображение по ссылке."],
  ["AVATAR_UPLOAD_FAILED", "Хранилище не приняло файл — попробуйте ещё раз."],
  ["ACCESS_DENIED", "Недостаточно прав — аватарку меняет администратор или владелец команды."],
]);

/** The fallback is translated already. */
export function streamAvatarErrorText(error: unknown, fallback: string): string {
  const text = AVATAR_ERRORS.get(extractErrorCode(error));
  return text ? translate(text) : uploadErrorText(error, fallback);
}
