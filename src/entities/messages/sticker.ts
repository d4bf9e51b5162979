import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { asNonBlankText, asNumber, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

export interface StickerRecord {
  id: string;
  packId: string;
  emojis: string[];
  format: "WEBP" | "WEBM";
  width: number;
  height: number;
  url: string;
  previewUrl: string | null;
}

const DEFAULT_SIDE = 512;

export function parseStickerRecord(value: unknown): StickerRecord | null {
  const wire = asRecord(value);
  const id = asNonBlankText(wire?.id);
  const packId = asNonBlankText(wire?.pack_id) ?? asNonBlankText(wire?.packId);
  const format = asText(wire?.format)?.toUpperCase();
  const url = httpsUrl(wire?.url);
  if (!wire || !id || !packId || !url || (format !== "WEBP" && format !== "WEBM")) return null;
  return {
    id,
    packId,
    emojis: parseList(wire.emojis, asNonBlankText),
    format,
    width: side(wire.width),
    height: side(wire.height),
    url,
    previewUrl: httpsUrl(wire.preview_url) ?? httpsUrl(wire.previewUrl),
  };
}

export function stickerPrimaryEmoji(sticker: StickerRecord | null | undefined): string {
  return sticker?.emojis[0]?.trim() ?? "";
}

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

function side(value: unknown): number {
  const length = asNumber(value) ?? 0;
  return length > 0 ? Math.round(length) : DEFAULT_SIDE;
}

function httpsUrl(value: unknown): string | null {
  const text = asNonBlankText(value);
  return text && URL.canParse(text) && new URL(text).protocol === "https:" ? text : null;
}
