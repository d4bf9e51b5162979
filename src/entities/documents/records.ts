import { type MessageAttachment, parseMessageAttachment } from "@/entities/attachments/records";
import { toTimestampMs } from "@/shared/lib/time";
import {
  asNumber,
  asRecord,
  asText,
  parseList,
  toIdString,
  type WireRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";

/** A person or a bot; the fields of the other are null. */
interface DocumentAuthor {
  user_id: string | null;
  user_name: string | null;
  agent_id: string | null;
  agent_name: string | null;
  avatar_url: string | null;
}

/** A text in markdown that belongs to a chat. Times are epoch milliseconds. */
export interface DocumentRecord extends WireRecord {
  id: string;
  title: string;
  text: string;
  created_date: number;
  updated_date?: number;
  attachments: MessageAttachment[];
  author_created?: DocumentAuthor;
  author_last_updated?: DocumentAuthor;
}

/** How a document was at one time. */
export interface DocumentVersion extends WireRecord {
  title: string;
  text: string;
  created_date: number;
  author?: DocumentAuthor;
}

/** Never fails: what is missing is empty. */
export function normalizeDocumentRecord(value: unknown): DocumentRecord {
  const wire = asRecord(value) ?? {};
  return withoutAbsent({
    ...wire,
    id: toIdString(wire.id) ?? "",
    title: asText(wire.title) ?? "",
    text: asText(wire.text) ?? "",
    created_date: readTime(wire.created_date),
    updated_date: asNumber(wire.updated_date) === null ? undefined : readTime(wire.updated_date),
    attachments: parseList(wire.attachments, parseMessageAttachment),
    author_created: normalizeDocumentAuthor(wire.author_created),
    author_last_updated: normalizeDocumentAuthor(wire.author_last_updated),
  });
}

export function parseDocumentVersion(value: unknown): DocumentVersion | null {
  const wire = asRecord(value);
  return (
    wire &&
    withoutAbsent({
      ...wire,
      title: asText(wire.title) ?? "",
      text: asText(wire.text) ?? "",
      created_date: readTime(wire.created_date),
      author: normalizeDocumentAuthor(wire.author),
    })
  );
}

/** Newer authors are {kind, id, name}, older ones have the flat fields already. */
function normalizeDocumentAuthor(value: unknown): DocumentAuthor | undefined {
  const wire = asRecord(value);
  if (!wire) return undefined;
  const avatar_url = asText(wire.avatar_url);
  const nobody = { user_id: null, user_name: null, agent_id: null, agent_name: null, avatar_url };
  const id = toIdString(wire.id);
  const name = asText(wire.name);
  if (wire.kind === "digital_user") return { ...nobody, agent_id: id, agent_name: name };
  if (typeof wire.kind === "string") return { ...nobody, user_id: id, user_name: name };
  return {
    user_id: toIdString(wire.user_id),
    user_name: asText(wire.user_name),
    agent_id: toIdString(wire.agent_id),
    agent_name: asText(wire.agent_name),
    avatar_url,
  };
}

const readTime = (value: unknown) => toTimestampMs(asNumber(value)) ?? 0;
