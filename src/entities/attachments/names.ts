import { translate } from "@/shared/lib/i18n/translate";
import { recordingTitle } from "@/shared/lib/media-notes/names";

export interface NamedFile {
  name?: string | null;
  extension?: string | null;
}

const MAX_NAME = 180;
const MAX_EXTENSION = 16;

/** A name that every file system takes. */
export function attachmentDownloadName({ name, extension }: NamedFile): string {
  const cleanName = (name ?? "")
    .replace(/\p{C}/gu, "")
    .replace(/[\\/:*?"<>|]/g, "_")
    .slice(0, MAX_NAME)
    .replace(/[. ]+$/, "")
    .trim();
  const cleanExtension = (extension ?? "")
    .replace(/^\.+/, "")
    .replace(/[^\w.-]/g, "")
    .toLowerCase()
    .slice(0, MAX_EXTENSION);
  return withExtension(cleanName || translate("файл"), cleanExtension);
}

/** The name under which the media viewer shows a file. */
export function mediaDownloadFileName(name: string | null | undefined, extension?: string | null): string {
  return withExtension(name?.trim() || "file", extension);
}

/** What to call a file in lists, and a message that has nothing else. */
export function attachmentDisplayName({ name, extension }: NamedFile): string {
  return recordingTitle(name) ?? withExtension(name?.trim() || translate("Файл"), extension?.trim());
}

function withExtension(name: string, extension: string | null | undefined): string {
  if (!extension || name.toLowerCase().endsWith(`.${extension.toLowerCase()}`)) return name;
  return `${name}.${extension}`;
}
