import { parseReplyQuote, type ReplyQuote } from "@/entities/messages/records";
import { asNumber, asRecord } from "@/shared/lib/wire/fields";

/** The copy of a composer's text that the service keeps for the person's other devices. */
export interface ServerComposerDraft {
  text: string;
  replyMessageId: string | null;
  replyQuote?: ReplyQuote | null;
  updatedDate: number | null;
}

/** Undefined for what is no draft; null says that there is none. */
export function parseComposerDraft(value: unknown): ServerComposerDraft | null | undefined {
  if (value === null) return null;
  const wire = asRecord(value);
  if (typeof wire?.text !== "string") return undefined;
  return {
    text: wire.text,
    replyMessageId: readMessageId(wire.reply_message_id) ?? null,
    ...("reply_quote" in wire && { replyQuote: parseReplyQuote(wire.reply_quote) }),
    updatedDate: asNumber(wire.updated_date),
  };
}

/** Message ids keep their letter case. Undefined for what is no id; null says that there is none. */
export function readMessageId(value: unknown): string | null | undefined {
  if (value === null) return null;
  if (typeof value === "number" && Number.isFinite(value)) return String(value);
  return typeof value === "string" && value ? value : undefined;
}

/** One file waiting in a composer. */
export interface ComposerAttachment {
  id: string;
  type: "media" | "file" | "document";
  name: string;
  file: File;
}
