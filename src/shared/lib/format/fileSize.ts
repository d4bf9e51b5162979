import { translate } from "../i18n/translate";

const KB = 1024;
const MB = 1024 * KB;
const GB = 1024 * MB;

/** "512 Б", "2 КБ", "1,5 МБ". */
export function formatFileSize(bytes: number): string {
  if (bytes >= MB) return translate("{{value}} МБ", { value: roundToTenth(bytes / MB) });
  if (bytes >= KB) return translate("{{value}} КБ", { value: Math.round(bytes / KB) });
  return translate("{{value}} Б", { value: bytes });
}

/** The same for what may reach gigabytes: "1,2 ГБ". */
export function formatByteSize(bytes: number): string {
  return bytes >= GB ? translate("{{value}} ГБ", { value: roundToTenth(bytes / GB) }) : formatFileSize(bytes);
}

const roundToTenth = (value: number) => String(Math.round(value * 10) / 10).replace(".", ",");

/** On attachments: "1023 B", "1 KB", "1.0 MB"; null without a size. */
export function formatAttachmentSize(bytes: number | null | undefined): string | null {
  if (!bytes || bytes < 0) return null;
  if (bytes < KB) return translate("{{value}} B", { value: bytes });
  if (bytes < MB) return translate("{{value}} KB", { value: Math.round(bytes / KB) });
  return formatUploadSize(bytes);
}

/** On a running upload, where the unit shouldn't jump: "0.5 MB", "2.0 GB". */
export function formatUploadSize(bytes: number): string {
  if (bytes >= GB) return translate("{{value}} GB", { value: (bytes / GB).toFixed(1) });
  return translate("{{value}} MB", { value: (bytes / MB).toFixed(1) });
}

/** On files of a call, in whole units: "1 КБ", "12 МБ"; null without a size. */
export function formatCallFileSize(bytes: number | null | undefined): string | null {
  if (!bytes || bytes < 0) return null;
  if (bytes < MB) return translate("{{value}} КБ", { value: Math.max(1, Math.round(bytes / KB)) });
  return translate("{{value}} МБ", { value: Math.round(bytes / MB) });
}
