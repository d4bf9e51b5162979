import { parseReplyQuote } from "@/entities/messages/records";
import { exactId, number, type Parsed, record, text, whole } from "@/shared/lib/wire/record";

/** The copy of a composer's text that the service keeps for the person's other devices. */
export type ServerComposerDraft = Parsed<typeof parseServerDraft>;
const parseServerDraft = record({
  text: text("text"),
  replyMessageId: exactId("reply_message_id").orNull,
  replyQuote: whole((wire) => ("reply_quote" in wire ? parseReplyQuote(wire.reply_quote) : undefined))
    .optional,
  updatedDate: number("updated_date").orNull,
});

/** Undefined for what is no draft; null says that there is none. */
export function parseComposerDraft(value: unknown): ServerComposerDraft | null | undefined {
  return value === null ? null : (parseServerDraft(value) ?? undefined);
}

/** One file waiting in a composer. */
export interface ComposerAttachment {
  id: string;
  type: "media" | "file" | "document";
  name: string;
  file: File;
}
