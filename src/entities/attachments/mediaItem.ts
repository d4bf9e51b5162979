import { isSafeMediaUrl } from "@/shared/lib/safeUrl";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { classifyMediaAttachment, type MediaKind } from "./kinds";
import { mediaDownloadFileName } from "./names";
import type { AttachmentUploadStatus, MessageAttachment } from "./records";

/** An entry of the media viewer. */
export interface MediaItem {
  id: string;
  type: MediaKind;
  /** Where it is missing, the file is fetched by its id. */
  url?: string;
  name?: string;
  fileName: string;
  expiresAt?: number;
  uploadStatus?: AttachmentUploadStatus;
}

export function toMediaItem(
  attachment: MessageAttachment,
  { includeAudio = false }: { includeAudio?: boolean } = {},
): MediaItem | null {
  const type = classifyMediaAttachment(attachment);
  if (type === "other" || (type === "audio" && !includeAudio)) return null;
  const { id, name, extension, expiresAt } = attachment;
  const url = attachment.url && isSafeMediaUrl(attachment.url) ? attachment.url : undefined;
  return withoutAbsent({
    id,
    type,
    url,
    name,
    fileName: mediaDownloadFileName(name, extension),
    expiresAt,
    uploadStatus: url ? undefined : attachment.uploadStatus,
  });
}
