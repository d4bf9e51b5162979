import { asText, isObject, isPlainRecord, type WireRecord } from "../wire/fields";

const DEEPEST_LEVEL = 8;

/**
 * Newer answers name an author {kind, id, name}, while our code reads the older flat fields.
 * Adds these in place, everywhere in the answer, and leaves alone what is there already.
 */
export function normalizeAuthorFields(body: unknown): void {
  walk(body, 0);
}

function walk(value: unknown, level: number): void {
  if (!isObject(value) || level > DEEPEST_LEVEL) return;
  if (isPlainRecord(value)) {
    fillAuthor(value.author);
    fillAuthor(value.forwarded_from);
  }
  for (const child of Object.values(value)) walk(child, level + 1);
}

function fillAuthor(author: unknown): void {
  if (!isPlainRecord(author)) return;
  const { kind, id } = author;
  if (kind !== "user" && kind !== "digital_user" && kind !== "bridge_user") return;
  const name = asText(author.name);
  fill(author, "user_id", id);
  fill(author, "user_name", name);
  if (kind !== "user") fill(author, `${kind}_id`, id);
  if (kind === "digital_user") fill(author, "digital_user_name", name);
}

function fill(author: WireRecord, field: string, value: unknown): void {
  if (!(field in author)) author[field] = value;
}
