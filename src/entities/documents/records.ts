import { parseMessageAttachment } from "@/entities/attachments/records";
import { toEpochMs } from "@/shared/lib/time";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { id, kind, listOf, memberId, type Parsed, record, text, url, whole } from "@/shared/lib/wire/record";

/** Only numbers count here: the service writes no texts. */
const epochTime = kind(toEpochMs);

/** A person or a bot; the fields of the other are null. */
const parseFlatAuthor = record({
  userId: memberId("user_id").orNull,
  userName: text("user_name").orNull,
  agentId: id("agent_id").orNull,
  agentName: text("agent_name").orNull,
  avatarUrl: url("avatar_url").orNull,
});

/** Newer authors are {kind, id, name}, older ones have the flat fields already. */
const author = kind((value) => {
  const wire = asRecord(value);
  if (typeof wire?.kind !== "string") return parseFlatAuthor(wire);
  const { kind, id, name, avatar_url } = wire;
  const isBot = kind === "digital_user";
  return parseFlatAuthor(
    isBot ? { agent_id: id, agent_name: name, avatar_url } : { user_id: id, user_name: name, avatar_url },
  );
});

const parts = {
  id: id("id"),
  title: text("title"),
  text: text("text"),
  createdAt: epochTime("created_date"),
  updatedAt: epochTime("updated_date").optional,
  attachments: listOf(parseMessageAttachment)("attachments"),
  authorCreated: author("author_created").optional,
  authorLastUpdated: author("author_last_updated").optional,
};

/** A text in markdown that belongs to a chat. Times are epoch milliseconds. */
export type DocumentRecord = Parsed<typeof normalizeDocumentRecord>;
export const normalizeDocumentRecord = record({
  ...parts,
  title: parts.title.or(""),
  text: parts.text.or(""),
  createdAt: parts.createdAt.or(0),
  attachments: parts.attachments.or([]),
});

/** What an event tells of a document. What it leaves out stays as it was known. */
export type DocumentNews = Parsed<typeof parseDocumentNews>;
export const parseDocumentNews = record({
  ...parts,
  createdAt: parts.createdAt.optional,
  attachments: parts.attachments.optional,
});

/** How a document was at one time. */
export type DocumentVersion = Parsed<typeof parseDocumentVersion>;
export const parseDocumentVersion = record({
  title: whole(({ title, title_preview }) => asText(title) ?? asText(title_preview) ?? ""),
  text: text("text").or(""),
  /** In place of the text, where that isn't kept. */
  preview: text("text_preview").optional,
  createdAt: epochTime("created_date").or(0),
  author: author("author").optional,
});
