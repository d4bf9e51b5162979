import { parseReplyQuote, type ReplyQuote } from "@/entities/messages/records";
import { exactId, flag, number, oneOf, type Parsed, record, text, whole } from "@/shared/lib/wire/record";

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

/** A stretch of the visible text that names somebody or something. */
export type MentionEntity = Parsed<typeof parseMentionEntity>;
export const parseMentionEntity = record({
  entityType: oneOf(
    "user",
    "agent",
    "role",
    "all",
    "document",
    "contact",
    "thread",
    "channel-thread",
  )("entityType"),
  id: exactId("id"),
  label: text("label"),
  start: number("start"),
  end: number("end"),
  /** Empty for one that was chosen from a list. */
  token: text("token").or(""),
});

/** Whether the next messages address everybody in the thread; `auto`: only the next one. */
export type Audience = Parsed<typeof parseAudience>;
export const parseAudience = record({ all: flag("all").or(false), auto: flag("auto").or(false) });

/** All that can stand in a composer. */
export interface Draft {
  text: string;
  mentions: readonly MentionEntity[];
  replyToId: string | null;
  /** The part of the answered message that is meant. */
  quote: ReplyQuote | null;
  audience: Audience | null;
  files: readonly ComposerAttachment[];
}
