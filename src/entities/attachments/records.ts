import { asNumber, asRecord, asText } from "@/shared/lib/wire/fields";

type AttachmentType = "media" | "file" | "document" | "link" | "tag";
export type AttachmentUploadStatus = "UPLOADED" | "UPLOADING" | "FAILED";

/** Why a file can't be had any more. */
export type AttachmentUnavailableReason = "expired" | "copy_failed" | "deleted";

export interface MessageAttachment {
  id: string;
  type: AttachmentType;
  /** Usually without the extension; the address of a link, the text of a tag. */
  name?: string;
  extension?: string;
  size?: number;
  key?: string;
  /** Where it is missing, the file is fetched by its id. */
  url?: string;
  /** Present only as a pair. */
  width?: number;
  height?: number;
  uploadStatus?: AttachmentUploadStatus;
  /** When a temporary file is gone, in epoch milliseconds. */
  expiresAt?: number;
}

const TYPES: ReadonlyMap<unknown, AttachmentType> = new Map([
  ["MEDIA", "media"],
  ["FILE", "file"],
  ["DOCUMENT", "document"],
  ["LINK", "link"],
  ["TAG", "tag"],
]);

export function parseMessageAttachment(value: unknown): MessageAttachment | null {
  const wire = asRecord(value);
  if (!wire) return null;
  const attachment: MessageAttachment = {
    id: String(asText(wire.id) ?? asNumber(wire.id) ?? ""),
    type: TYPES.get(asText(wire.type)?.toUpperCase()) ?? "file",
  };
  for (const field of ["name", "extension", "key", "url"] as const) {
    const text = asText(wire[field]);
    if (text) attachment[field] = text;
  }
  const size = asNumber(wire.size);
  if (size !== null) attachment.size = size;

  const width = asNumber(wire.width) ?? 0;
  const height = asNumber(wire.height) ?? 0;
  if (width > 0 && height > 0) Object.assign(attachment, { width, height });

  const status = wire.upload_status;
  if (status === "UPLOADED" || status === "UPLOADING" || status === "FAILED")
    attachment.uploadStatus = status;
  const expiresAt = asNumber(wire.expires_date);
  if (expiresAt !== null) attachment.expiresAt = expiresAt;
  return attachment;
}
