import type { ComposerAttachment } from "@/entities/drafts/records";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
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
export function acceptComposerFiles(files: File[], target: UploadTarget, onRefused: () => void): File[] {
  if (!target.teamId || !supportsLargeUploads()) return files;
  const support = getLargeUploadsSupport();
  const accepted = files.filter((file) => {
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

/** A file dropped on the composer arrives twice, through its own drop zone and the one around it. */
export function appendFiles(
  attached: ComposerAttachment[],
  files: File[],
  type?: ComposerAttachment["type"],
): ComposerAttachment[] {
  const known = new Set(attached.map(({ file }) => keyOf(file)));
  const added = files.filter((file) => !known.has(keyOf(file)));
  if (added.length === 0) return attached;
  return [
    ...attached,
    ...added.map((file) => ({
      id: randomId("file"),
      type: type ?? (/^(image|video)\//.test(file.type) ? ("media" as const) : ("file" as const)),
      name: file.name,
      file,
    })),
  ];
}

const keyOf = ({ name, size }: File) => `${name}_${size}`;
