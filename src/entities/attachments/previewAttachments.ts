import { asNumeric, asRecord, asText, parseList, toIdString, withoutAbsent } from "@/shared/lib/wire/fields";

/** An attachment of a message that is shown as one line: in a list of chats, in the pinned banner. */
export interface PreviewAttachment {
  id: string;
  /** As the service wrote it. */
  type: string;
  name?: string;
  extension?: string;
  size?: number;
}

export function readMessageAttachments(list: unknown): PreviewAttachment[] {
  return parseList(list, (data) => {
    const wire = asRecord(data);
    const id = toIdString(wire?.id);
    if (!wire || !id) return null;
    return withoutAbsent({
      id,
      type: asText(wire.type) ?? "",
      name: asText(wire.name) ?? undefined,
      extension: asText(wire.extension) ?? undefined,
      size: asNumeric(wire.size) ?? undefined,
    });
  });
}
