import { asRecord } from "@/shared/lib/wire/fields";
import { id, kind, type Parsed, record, text } from "@/shared/lib/wire/record";

/** Somebody outside of the service whom a chat is about. */
export type Contact = Parsed<typeof parseContact>;
export const parseContact = record({
  id: id("id"),
  name: text("name").or(""),
  /** What the workspace notes about the contact, as it was written. */
  fields: kind(asRecord)("fields").optional,
});
