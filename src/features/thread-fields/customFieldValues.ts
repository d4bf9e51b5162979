import type { CustomFieldDefinition } from "@/entities/streams/records";
import { readNumber, writeNumber } from "@/shared/lib/text/typedNumber";
import { toTimestampMs } from "@/shared/lib/time";
import { asList, asText } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** A stored value as epoch ms; null for what names no time. */
export function parseDateValue(value: unknown): number | null {
  if (typeof value === "number") return Number.isFinite(value) && value > 0 ? value : null;
  return toTimestampMs(asText(value));
}

export const inputTextOf = (value: unknown) =>
  typeof value === "number" ? writeNumber(value) : (asText(value) ?? "");

export const wireIdList = (value: unknown) => asList(value).flatMap((id) => normalizeWireId(id) ?? []);

export const isNumericId = (id: string) => /^\d+$/.test(id);

/** What was typed into a field: null empties it, and undefined is nothing that it can hold. */
export function toStoredText(type: CustomFieldDefinition["type"], text: string) {
  if (!text.trim()) return null;
  return type === "NUMBER" ? (readNumber(text) ?? undefined) : text;
}
