import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";

const ERROR_TEXTS = new Map([
  ["STICKER_WITH_CONTENT", "Стикер отправляется без подписи и файлов"],
  ["INVALID_STICKER_ID", "Этот стикер отправить нельзя"],
  ["STICKER_NOT_FOUND", "Стикера больше нет — его пак удалён"],
  ["STICKER_NOT_AVAILABLE", "Сначала добавьте пак стикера к себе"],
  ["STICKER_MESSAGE_NOT_EDITABLE", "Сообщение со стикером не редактируется"],
  ["STICKER_NOT_SUPPORTED", "Здесь стикеры не отправляются"],
  ["STICKER_PACK_NOT_FOUND", "Пак удалён или ещё не опубликован"],
  ["STICKER_PACK_BLOCKED", "Пак заблокирован — добавить его нельзя"],
  ["INVALID_STICKER_PACK_ORDER", "Набор изменился — порядок не сохранён"],
  ["INVALID_EMOJI", "Нужен один эмодзи"],
]);

export function stickerErrorCode(error: unknown): string | null {
  const code = error instanceof ApiError ? error.errorCode : null;
  return code !== null && ERROR_TEXTS.has(code) ? code : null;
}

export function stickerErrorMessage(
  error: unknown,
  defaultText = "Не получилось — попробуйте ещё раз",
): string {
  return translate(ERROR_TEXTS.get(stickerErrorCode(error) ?? "") ?? defaultText);
}
