import { toTimestampMs } from "@/shared/lib/time";
import type { CustomFieldDefinition } from "./records";

const START_DATE_FIELD_NAMES = ["start_date", "Дата начала"];

/** Every stream has this field built in, under its own name or its Russian label. */
export const isStartDateField = ({ name }: Pick<CustomFieldDefinition, "name">) =>
  START_DATE_FIELD_NAMES.includes(name);

export function findStartDateFieldId(
  fields: readonly Pick<CustomFieldDefinition, "id" | "name">[] | null | undefined,
): string | null {
  return fields?.find(isStartDateField)?.id ?? null;
}

/** The time that a chat begins at, as its field holds it; null for what names none. */
export function parseStartDateValue(value: unknown): number | null {
  if (typeof value === "number") return positive(value);
  return typeof value === "string" && /^\d{4}-\d\d-\d\d/.test(value) ? toTimestampMs(value) : null;
}

/** Also takes milliseconds that were written down as text. */
export function readTimeValue(value: unknown): number | null {
  return typeof value === "string" && value
    ? (positive(Number(value)) ?? parseStartDateValue(value))
    : parseStartDateValue(value);
}

const positive = (time: number) => (Number.isFinite(time) && time > 0 ? time : null);
