import { normalizeWireId } from "./wireId";

export type WireRecord = Record<string, unknown>;

/** Lists count: use `asRecord` where only a plain record will do. */
export function isObject(value: unknown): value is WireRecord {
  return typeof value === "object" && value !== null;
}

export function isPlainRecord(value: unknown): value is WireRecord {
  return isObject(value) && !Array.isArray(value);
}

export function asRecord(value: unknown): WireRecord | null {
  return isPlainRecord(value) ? value : null;
}

export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function asText(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}

/** The trimmed text, or null when nothing but blanks is left. */
export function asFilledText(value: unknown): string | null {
  return typeof value === "string" ? value.trim() || null : null;
}

/** Unlike `asFilledText` this keeps the blanks around the text. */
export function asNonBlankText(value: unknown): string | null {
  return typeof value === "string" && value.trim() ? value : null;
}

export function asNumber(value: unknown): number | null {
  return typeof value === "number" && Number.isFinite(value) ? value : null;
}

/** For numbers that events may also write as text. */
export function asNumeric(value: unknown): number | null {
  const text = asFilledText(value);
  return asNumber(text === null ? value : Number(text));
}

/** Unlike `normalizeWireId` this keeps the letter case. */
export function toIdString(value: unknown): string | null {
  return typeof value === "number" ? (Number.isFinite(value) ? String(value) : null) : asFilledText(value);
}

/** For optional fields: undefined when there is nothing of the kind, while a null that was sent stays one. */
export function numberIfSent(value: unknown): number | null | undefined {
  return value === null ? null : (asNumber(value) ?? undefined);
}

export function flagIfSent(value: unknown): boolean | undefined {
  return typeof value === "boolean" ? value : undefined;
}

export function readIdNameRecord(value: unknown): { id: string; name: string } | null {
  const record = asRecord(value);
  const id = normalizeWireId(record?.id);
  return id ? { id, name: asText(record?.name) ?? "" } : null;
}

/** One broken record of a list costs that record, not the list. */
export function parseList<T>(value: unknown, parse: (item: unknown) => T | null | undefined): T[] {
  const items: T[] = [];
  for (const item of asList(value)) {
    const parsed = parse(item);
    if (parsed !== null && parsed !== undefined) items.push(parsed);
  }
  return items;
}

/** For answers that hold a list under a name; without it the list is empty. */
export const listIn =
  <T>(name: string, parse: (item: unknown) => T | null | undefined) =>
  (data: unknown): T[] =>
    parseList(asRecord(data)?.[name], parse);

/** For optional fields: a key that is there with nothing in it would count as sent. */
export function withoutAbsent<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}
