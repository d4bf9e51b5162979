import { asNumber, asText, type WireRecord } from "@/shared/lib/wire/fields";
import { exactId, kind, number, oneOf, type Parsed, record, whole } from "@/shared/lib/wire/record";

/** Why a file can't be had any more. */
export type AttachmentUnavailableReason = "expired" | "copy_failed" | "deleted";

type AttachmentType = "media" | "file" | "document" | "link" | "tag";

const TYPES: ReadonlyMap<unknown, AttachmentType> = new Map([
  ["MEDIA", "media"],
  ["FILE", "file"],
  ["DOCUMENT", "document"],
  ["LINK", "link"],
  ["TAG", "tag"],
]);

const words = kind((value) => asText(value) || null);

/** Of a picture both sides are known, or none. */
const side = (name: "width" | "height") =>
  whole((wire) => (isLength(wire, "width") && isLength(wire, "height") ? Number(wire[name]) : undefined));

const isLength = (wire: WireRecord, name: string) => (asNumber(wire[name]) ?? 0) > 0;

export type MessageAttachment = Parsed<typeof parseMessageAttachment>;
export const parseMessageAttachment = record({
  id: exactId("id").or(""),
  type: kind((value) => TYPES.get(asText(value)?.toUpperCase()))("type").or("file"),
  /** Usually without the extension; the address of a link, the text of a tag. */
  name: words("name").optional,
  extension: words("extension").optional,
  size: number("size").optional,
  key: words("key").optional,
  /** Where it is missing, the file is fetched by its id. */
  url: words("url").optional,
  width: side("width").optional,
  height: side("height").optional,
  uploadStatus: oneOf("UPLOADED", "UPLOADING", "FAILED")("upload_status").optional,
  /** When a temporary file is gone, in epoch milliseconds. */
  expiresAt: number("expires_date").optional,
});
export type AttachmentUploadStatus = NonNullable<MessageAttachment["uploadStatus"]>;
