import { type AttachmentFileInfo, MEDIA_VIDEO_EXTENSIONS } from "@/entities/attachments/kinds";
import { translate } from "@/shared/lib/i18n/translate";

type KindTag = "IMG" | "VID" | "DOC" | "FILE" | "URL" | "TAG";

const KIND_TAGS: ReadonlyMap<string, KindTag> = new Map([
  ["document", "DOC"],
  ["link", "URL"],
  ["tag", "TAG"],
]);

export function attachmentKindTag({ type, extension }: AttachmentFileInfo): KindTag {
  if (type !== "media") return KIND_TAGS.get(type) ?? "FILE";
  return MEDIA_VIDEO_EXTENSIONS.has(extension?.toLowerCase() ?? "") ? "VID" : "IMG";
}

/** For what is no file. */
export function attachmentChipLabel({ type, name }: AttachmentFileInfo): string {
  if (type === "tag") return `#${name?.trim() || translate("тег")}`;
  if (type === "link") return translate("Ссылка");
  return type === "document" ? translate("Документ") : type;
}
