import { stickerErrorCode, stickerErrorMessage } from "@/entities/messages/stickerTexts";
import { largeUploadErrorText, uploadErrorText } from "@/entities/uploads/texts";
import { blockErrorMessage } from "@/entities/users/texts";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

const TEXTS: ReadonlyMap<string | null, string> = new Map([
  ["INVALID_REPLY_QUOTE", "Фрагмент изменился — повторите, чтобы отправить без цитаты"],
  [
    "INVALID_REPLY_MESSAGE_ID",
    "Сообщение, на которое вы отвечаете, недоступно — повторите, чтобы отправить без ответа",
  ],
  ["INSTALLATION_STOPPED", "Приложение моста остановлено — попробуйте, когда его запустят"],
  // Of one that is forwarded.
  ["MESSAGE_NOT_FOUND", "Исходное сообщение уже удалено"],
]);
const FAILED = "Не удалось отправить сообщение";

/** What an unsent message says under its text. */
export function sendErrorText(error: unknown): string {
  const code = extractErrorCode(error)?.trim().toUpperCase() ?? null;
  const known = TEXTS.get(code);
  if (known) return translate(known);
  const blocked = blockErrorMessage(code);
  if (blocked) return blocked;
  const upload = largeUploadErrorText(error);
  if (upload) return upload;
  if (stickerErrorCode(error)) return stickerErrorMessage(error);
  return uploadErrorText(error, failureText(error, translate(FAILED)));
}
