import { isSameLocalFile } from "@/entities/uploads/isSameLocalFile";
import { getTeamApiBase } from "@/shared/config/apiBase";
import { formatFileSize } from "@/shared/lib/format/fileSize";
import { translate } from "@/shared/lib/i18n/translate";

const MAX_BRIDGE_FILES = 8;
const MAX_BRIDGE_FILE_BYTES = 5 * 2 ** 20;
const MAX_BRIDGE_TEXT_FILE_BYTES = 512 * 2 ** 10;
const MAX_BRIDGE_TOTAL_BYTES = 24 * 2 ** 20;
const HEIC_JPEG_QUALITY = 0.85;

const TEXT_EXTENSIONS = new Set(["txt", "md", "csv", "tsv", "json", "xml", "yaml", "yml", "html", "htm"]);

const extensionOf = ({ name }: File) => /.\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? "";

function isTextLike(file: File): boolean {
  const extension = extensionOf(file);
  return extension ? TEXT_EXTENSIONS.has(extension) : file.type.startsWith("text/");
}

const isHeic = (file: File) =>
  /^hei[cf]$/.test(extensionOf(file)) || file.type === "image/heic" || file.type === "image/heif";

export const bridgeAttachmentKind = ({ type }: File): "MEDIA" | "FILE" =>
  /^(?:image|video)\//.test(type) ? "MEDIA" : "FILE";

const tooManyText = (selected: number) =>
  translate("На одно сообщение можно приложить {{max}} файлов, выбрано {{selected}}.", {
    max: MAX_BRIDGE_FILES,
    selected,
  });

const limitOf = (file: File) => (isTextLike(file) ? MAX_BRIDGE_TEXT_FILE_BYTES : MAX_BRIDGE_FILE_BYTES);
const isTooLarge = (file: File) => file.size > limitOf(file);

/** Names all that are too large by themselves; null when none is. */
function tooLargeText(files: readonly File[]): string | null {
  const [file, ...others] = files.filter(isTooLarge);
  if (!file) return null;
  if (others.length === 0) {
    return translate("«{{name}}» — {{size}}, а сервер принимает {{limit}}. Файл не отправлен.", {
      name: file.name,
      size: formatFileSize(file.size),
      limit: formatFileSize(limitOf(file)),
    });
  }
  return translate(
    "Не отправлены: {{files}}. Сервер принимает до {{limit}}, текстовые файлы — до {{textLimit}}.",
    {
      files: [file, ...others].map(({ name, size }) => `«${name}» — ${formatFileSize(size)}`).join(", "),
      limit: formatFileSize(MAX_BRIDGE_FILE_BYTES),
      textLimit: formatFileSize(MAX_BRIDGE_TEXT_FILE_BYTES),
    },
  );
}

/** Why these files can't go out with one message; null when they can. */
export function validateBridgeAttachments(files: readonly File[]): string | null {
  if (files.length > MAX_BRIDGE_FILES) return tooManyText(files.length);
  const tooLarge = tooLargeText(files);
  if (tooLarge) return tooLarge;
  const total = files.reduce((sum, { size }) => sum + size, 0);
  if (total <= MAX_BRIDGE_TOTAL_BYTES) return null;
  return translate(
    "Вложения вместе — {{total}}, а на одно сообщение сервер принимает {{limit}}. Отправьте частями.",
    { total: formatFileSize(total), limit: formatFileSize(MAX_BRIDGE_TOTAL_BYTES) },
  );
}

/** Takes what still fits; the rejection names all files that never would, and says why another one doesn't. */
export function mergeBridgeAttachments(
  attached: readonly File[],
  picked: readonly File[],
): { files: File[]; rejection: string | null } {
  const files = [...attached];
  let rejection: string | null = null;
  for (const file of picked) {
    if (isTooLarge(file)) continue;
    if (files.some((other) => isSameLocalFile(other, file))) continue;
    const refusal =
      files.length >= MAX_BRIDGE_FILES
        ? tooManyText(attached.length + picked.length)
        : validateBridgeAttachments([...files, file]);
    if (refusal === null) files.push(file);
    rejection ??= refusal;
  }
  const told = [tooLargeText(picked), rejection].filter((text) => text !== null);
  return { files, rejection: told.join(" ") || null };
}

/** Hardly anybody outside can open HEIC photos. What can't be converted here stays as it is. */
async function convertHeicToJpeg(file: File): Promise<File> {
  if (!isHeic(file)) return file;
  let bitmap: ImageBitmap | undefined;
  try {
    bitmap = await createImageBitmap(file);
    const canvas = document.createElement("canvas");
    canvas.width = bitmap.width;
    canvas.height = bitmap.height;
    const context = canvas.getContext("2d");
    if (!context) return file;
    context.drawImage(bitmap, 0, 0);
    const blob = await new Promise<Blob | null>((done) =>
      canvas.toBlob(done, "image/jpeg", HEIC_JPEG_QUALITY),
    );
    const name = file.name.replace(/\.hei[cf]$/i, "") || "image";
    return blob ? new File([blob], `${name}.jpg`, { type: "image/jpeg" }) : file;
  } catch {
    return file;
  } finally {
    bitmap?.close();
  }
}

export const convertHeicFiles = (files: readonly File[]): Promise<File[]> =>
  Promise.all(files.map(convertHeicToJpeg));

/** Where a file is fetched, and whether the workspace's token goes along: never to another host. */
export function resolveBridgeAttachmentUrl(
  address: string,
  teamId: string,
): { url: string; withAuth: boolean } {
  const base = getTeamApiBase(teamId);
  const baseOrigin = URL.canParse(base) ? new URL(base).origin : null;
  if (/^https?:\/\//i.test(address)) {
    const isOwn = baseOrigin !== null && URL.canParse(address) && new URL(address).origin === baseOrigin;
    return { url: address, withAuth: isOwn };
  }
  const path = address.startsWith("/") ? address : `/${address}`;
  const url = baseOrigin ? baseOrigin + path : path.replace(/^\/api(?:\/client)?\/v1(?=\/|$)/, base);
  const target = URL.canParse(url, window.location.href) ? new URL(url, window.location.href) : null;
  return { url, withAuth: target?.origin === (baseOrigin ?? window.location.origin) };
}
