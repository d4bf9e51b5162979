import { asText } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { kind, number, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";

const ATTACHMENT_DRAG_MIME = "application/x-qlo-attachment";
/** Marks what is carried as a file: documents and links become text. */
const FILE_DRAG_MIME = `${ATTACHMENT_DRAG_MIME}-file`;

/** Any page can start such a drag, and the id becomes a part of an address. */
const safeId = kind((value) => {
  const id = asText(value);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they have no place in an id
  return id && !/[\u0000- /\\]/.test(id) ? id : null;
});

/** A file that is there already, carried from a list into the composer. */
export type AttachmentDragPayload = Parsed<typeof parsePayload>;
const parsePayload = record({
  kind: oneOf("document", "media", "file", "link")("kind"),
  id: safeId("id"),
  name: text("name").optional,
  url: text("url").optional,
  extension: text("extension").optional,
  size: number("size").optional,
});

type DataTransferEvent = { dataTransfer: DataTransfer | null };

export function setAttachmentDragData(
  { dataTransfer }: DataTransferEvent,
  payload: AttachmentDragPayload,
): void {
  if (!dataTransfer) return;
  dataTransfer.setData(ATTACHMENT_DRAG_MIME, JSON.stringify(payload));
  if (payload.kind === "file" || payload.kind === "media") dataTransfer.setData(FILE_DRAG_MIME, payload.id);
  const text = (payload.kind === "link" && payload.url) || payload.name;
  if (text) dataTransfer.setData("text/plain", text);
  dataTransfer.effectAllowed = "copy";
}

/** The data itself can't be read before the drop. */
export function hasAttachmentDragData({ dataTransfer }: DataTransferEvent): boolean {
  return dataTransfer?.types.includes(ATTACHMENT_DRAG_MIME) ?? false;
}

export const carriesAttachedFile = ({ dataTransfer }: DataTransferEvent): boolean =>
  dataTransfer?.types.includes(FILE_DRAG_MIME) ?? false;

export const readAttachmentDragData = ({ dataTransfer }: DataTransferEvent): AttachmentDragPayload | null =>
  parsePayload(parseJson(dataTransfer?.getData(ATTACHMENT_DRAG_MIME)));
