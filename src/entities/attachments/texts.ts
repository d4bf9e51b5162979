import { translate } from "@/shared/lib/i18n/translate";
import type { AttachmentUnavailableReason } from "./records";

export function attachmentUnavailableText(reason: AttachmentUnavailableReason): string {
  if (reason === "expired") return translate("Срок хранения файла истёк");
  return translate(reason === "copy_failed" ? "Файл недоступен" : "Файл удалён");
}

export function attachmentUnavailableShortText(reason: AttachmentUnavailableReason): string {
  if (reason === "expired") return translate("Срок истёк");
  return translate(reason === "copy_failed" ? "Недоступен" : "Удалён");
}
