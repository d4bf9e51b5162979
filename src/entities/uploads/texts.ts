import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { LargeUploadGoneError, LargeUploadStalledError, LargeUploadsUnavailableError } from "./errors";

const OUTDATED = "Загрузка устарела — отправьте файл заново";
const INCOMPLETE = "Файл загрузился не полностью — повторите отправку";

const TEXTS: ReadonlyMap<string | null, string> = new Map([
  ["FILE_TOO_LARGE", "Файл больше 4 ГБ — такой не отправить"],
  ["EMPTY_FILE", "Файл пустой — отправлять нечего"],
  ["TOO_MANY_UPLOADS", "Слишком много незавершённых загрузок — дождитесь окончания текущих"],
  ["UPLOAD_EXPIRED", OUTDATED],
  ["UPLOAD_NOT_FOUND", OUTDATED],
  ["UPLOAD_NOT_IN_PROGRESS", OUTDATED],
  ["UPLOAD_ALREADY_ATTACHED", "Этот файл уже отправлен"],
  ["UPLOAD_NOT_COMPLETED", INCOMPLETE],
  ["UPLOAD_INCOMPLETE", INCOMPLETE],
]);

/** Null: the failure has nothing to do with large files. */
export function largeUploadErrorText(error: unknown): string | null {
  const text = findText(error);
  return text === undefined ? null : translate(text);
}

function findText(error: unknown): string | undefined {
  if (error instanceof LargeUploadsUnavailableError) {
    return "Файлы больше 200 МБ пока нельзя отправить: сервер их не принимает";
  }
  if (error instanceof LargeUploadStalledError) {
    return "Загрузка остановилась — проверьте сеть и повторите: продолжим с того же места";
  }
  if (error instanceof LargeUploadGoneError) return OUTDATED;
  return error instanceof ApiError ? TEXTS.get(error.errorCode) : undefined;
}

/** For uploads outside messages: pictures, files of a dialog. */
export function uploadErrorText(error: unknown, fallback: string): string {
  if (!(error instanceof ApiError)) return fallback;
  if (error.status === 413) {
    return translate("Файл слишком большой для отправки. Сожмите его или загрузите по частям.");
  }
  if (error.status === 408) {
    return translate("Не удалось отправить: соединение слишком медленное. Проверьте сеть и повторите.");
  }
  return fallback;
}
