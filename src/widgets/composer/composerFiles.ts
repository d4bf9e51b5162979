import type { ComposerAttachment } from "@/entities/drafts/records";
import type { MissingFile } from "@/entities/messages/records";
import { isLargeUploadFile, LARGE_UPLOAD_THRESHOLD_BYTES } from "@/entities/uploads/isLargeUploadFile";
import { isSameLocalFile } from "@/entities/uploads/isSameLocalFile";
import type { UploadTarget } from "@/entities/uploads/records";
import {
  getLargeUploadsSupport,
  probeLargeUploadsSupport,
  supportsLargeUploads,
} from "@/entities/uploads/support";
import { translate } from "@/shared/lib/i18n/translate";
import { randomId } from "@/shared/lib/randomId";
import { appToast } from "@/shared/lib/toast";

const MAX_FILE_BYTES = 4 * 1024 ** 3;

/**
 * Those of the files that can be sent, as far as that is known; the user is told of the others. `onRefused`
 * runs when the service turns out to take no large files after all.
 */
export function acceptComposerFiles(
  attached: readonly File[],
  files: File[],
  target: UploadTarget,
  onRefused: () => void,
): File[] {
  const fitting = withinTotal(attached, files);
  if (!target.teamId || !supportsLargeUploads()) return fitting;
  const support = getLargeUploadsSupport();
  const accepted = fitting.filter((file) => {
    const { name, size } = file;
    if (size > MAX_FILE_BYTES) {
      appToast.error(translate("Файл «{{name}}» больше 4 ГБ — такой не отправить", { name }));
      return false;
    }
    if (isLargeUploadFile(file) && support === "missing") {
      appToast.error(translate("Файл «{{name}}» больше 200 МБ — такие пока нельзя отправить", { name }));
      return false;
    }
    return true;
  });
  if (support === "unknown" && accepted.some(isLargeUploadFile)) {
    void probeLargeUploadsSupport(target).then((answer) => {
      if (answer !== "missing") return;
      appToast.error(translate("Файлы больше 200 МБ пока нельзя отправить — убрали их из сообщения"));
      onRefused();
    });
  }
  return accepted;
}

/** What goes out in one request with its message is refused there as a whole, after all of it went up. */
function withinTotal(attached: readonly File[], files: File[]): File[] {
  const taken = [...attached];
  const refused: File[] = [];
  const fitting = files.filter((file) => {
    if (isLargeUploadFile(file) || taken.some((known) => isSameLocalFile(known, file))) return true;
    const isFitting = smallBytes([...taken, file]) <= LARGE_UPLOAD_THRESHOLD_BYTES;
    (isFitting ? taken : refused).push(file);
    return isFitting;
  });
  if (refused.length > 0) {
    const names = refused.map(({ name }) => `«${name}»`).join(", ");
    appToast.error(
      translate("Вместе файлы больше 200 МБ. Отправьте следующим сообщением: {{files}}", { files: names }),
    );
  }
  return fitting;
}

const smallBytes = (files: readonly File[]) =>
  files.reduce((sum, file) => (isLargeUploadFile(file) ? sum : sum + file.size), 0);

export const missingFilesText = (missing: readonly MissingFile[]): string =>
  translate("Большие файлы нужно приложить снова: {{files}}", {
    files: missing.map(({ name }) => `«${name}»`).join(", "),
  });

/** What has to be attached again after these files. Phones give a video another time whenever it is chosen. */
export const stillMissing = (
  missing: readonly MissingFile[],
  files: readonly File[],
): readonly MissingFile[] =>
  missing.filter(({ name, size }) => !files.some((file) => file.name === name && file.size === size));

/**
 * Pictures and videos are shown as such, unless they were chosen as files. A file dropped on the composer arrives twice,
 * through its own drop zone and the one around it.
 */
export function appendFiles(
  attached: ComposerAttachment[],
  files: File[],
  chosenAs?: ComposerAttachment["type"],
): ComposerAttachment[] {
  const added = files.filter((file) => !attached.some((known) => isSameLocalFile(known.file, file)));
  if (added.length === 0) return attached;
  return [
    ...attached,
    ...added.map((file) => ({
      id: randomId("file"),
      type:
        chosenAs !== "file" && /^(image|video)\//.test(file.type) ? ("media" as const) : ("file" as const),
      name: file.name,
      file,
    })),
  ];
}
