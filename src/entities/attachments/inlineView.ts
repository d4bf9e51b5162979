import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { attachmentDownloadName, type NamedFile } from "./names";

const MAX_INLINE_BYTES = 10 * 1024 * 1024;

/** Texts are all plain: a browser shows them as written and looks for no markup in them. */
const TYPES_BY_EXTENSION: ReadonlyMap<string, string> = new Map([
  ["pdf", "application/pdf"],
  ["txt", "text/plain"],
  ["md", "text/plain"],
  ["json", "application/json"],
  ["png", "image/png"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["gif", "image/gif"],
  ["webp", "image/webp"],
  ["avif", "image/avif"],
  ["bmp", "image/bmp"],
]);
/** The whole name must fit: of "image/png+xml" or "text/plain, text/html" a browser makes a page. */
const INLINE_TYPE =
  /^(?:image\/(?:png|jpg|jpeg|gif|webp|avif|bmp)|application\/(?:pdf|json)|text\/(?:plain|markdown))(?=\s*(?:;|$))/i;
const TEXT_TYPE = /^(?:text\/|application\/json)/;

/** Whether a file may be shown in a tab of its own. Markup may not: it would run under our address. */
export function canPreviewAttachmentInline({
  blobType,
  size,
  extension,
}: {
  blobType: string;
  size: number;
  extension?: string | null;
}): boolean {
  if (isDesktopApp() || size > MAX_INLINE_BYTES) return false;
  return isVague(blobType) ? typeOfExtension(extension) !== undefined : INLINE_TYPE.test(blobType);
}

/**
 * The same bytes under a type that leaves the browser nothing to guess, and under the file's name:
 * Firefox gives it to the tab and to what is saved from there.
 */
export function toInlineFile(blob: Blob, { name, extension }: NamedFile): File {
  const type =
    (isVague(blob.type) ? typeOfExtension(extension) : INLINE_TYPE.exec(blob.type)?.[0]) ?? "text/plain";
  // Of the parameters only the charset is kept: a comma in them would name a second type.
  const charset = /;\s*charset="?([\w-]+)/.exec(blob.type)?.[1] ?? "utf-8";
  return new File([blob], attachmentDownloadName({ name, extension }), {
    type: TEXT_TYPE.test(type) ? `${type};charset=${charset}` : type,
  });
}

function isVague(type: string): boolean {
  return !type.trim() || /^application\/octet-stream/i.test(type);
}

function typeOfExtension(extension: string | null | undefined): string | undefined {
  return TYPES_BY_EXTENSION.get((extension ?? "").replace(/^\.+/, "").toLowerCase());
}
