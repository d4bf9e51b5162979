import { asRecord, asText, withoutAbsent } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";

const ATTACHMENT_DRAG_MIME = "application/x-qlo-attachment";
const KINDS = ["document", "media", "file", "link"] as const;

/** A file that is there already, carried from a list into the composer. */
export interface AttachmentDragPayload {
  kind: (typeof KINDS)[number];
  id: string;
  name?: string;
  url?: string;
  extension?: string;
  size?: number;
}

type DataTransferEvent = { dataTransfer: DataTransfer | null };

export function setAttachmentDragData(
  { dataTransfer }: DataTransferEvent,
  payload: AttachmentDragPayload,
): void {
  if (!dataTransfer) return;
  dataTransfer.setData(ATTACHMENT_DRAG_MIME, JSON.stringify(payload));
  const text = (payload.kind === "link" && payload.url) || payload.name;
  if (text) dataTransfer.setData("text/plain", text);
  dataTransfer.effectAllowed = "copy";
}

/** The data itself can't be read before the drop. */
export function hasAttachmentDragData({ dataTransfer }: DataTransferEvent): boolean {
  return dataTransfer?.types.includes(ATTACHMENT_DRAG_MIME) ?? false;
}

export function readAttachmentDragData({ dataTransfer }: DataTransferEvent): AttachmentDragPayload | null {
  const data = asRecord(parseJson(dataTransfer?.getData(ATTACHMENT_DRAG_MIME)));
  const kind = KINDS.find((known) => known === data?.kind);
  const id = asText(data?.id);
  if (!kind || !id || !isPathSafe(id)) return null;
  return withoutAbsent({
    kind,
    id,
    name: asText(data?.name) ?? undefined,
    url: asText(data?.url) ?? undefined,
    extension: asText(data?.extension) ?? undefined,
    size: typeof data?.size === "number" ? data.size : undefined,
  });
}

/** Any page can start such a drag, and the id becomes a part of an address. */
function isPathSafe(id: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they have no place in an id
  return !/[\u0000- /\\]/.test(id);
}
