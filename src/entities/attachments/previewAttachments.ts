import { asNumeric, parseList } from "@/shared/lib/wire/fields";
import { exactId, kind, type Parsed, record, text } from "@/shared/lib/wire/record";

/** An attachment of a message that is shown as one line: in a list of chats, in the pinned banner. */
export type PreviewAttachment = Parsed<typeof parsePreviewAttachment>;
const parsePreviewAttachment = record({
  id: exactId("id"),
  /** As the service wrote it. */
  type: text("type").or(""),
  name: text("name").optional,
  extension: text("extension").optional,
  size: kind(asNumeric)("size").optional,
});

export const readMessageAttachments = (list: unknown): PreviewAttachment[] =>
  parseList(list, parsePreviewAttachment);
