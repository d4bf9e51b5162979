/*
 * Translates between the conditions a user edits and those the service understands, in both
 * directions. On the way out one condition can become none, one or several, depending on its field
 * and on whether its values make sense. On the way back each saved condition becomes one editable
 * condition or is dropped. The special cases come in pairs, for deadlines and for switches that
 * are off, so a change to one direction needs its counterpart in the other.
 */
import {
  decodeCustomFieldValue,
  encodeCustomFieldValue,
  isCustomFieldType,
} from "@/entities/streams/customFields";
import type { FilterCondition } from "@/entities/streams/filtersSignature";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { endOfLocalDay, startOfLocalDay, toDateInputValue } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import { toTimestampMs } from "@/shared/lib/time";
import { normalizeWireId, toWireId } from "@/shared/lib/wire/wireId";
import {
  type CustomFieldCondition,
  type FilterField,
  newFilterConditionId,
  type StreamFilterCondition,
  type StreamFilters,
} from "./records";

type Operation = StreamFilterCondition["operation"];

/** Contacts aren't asked of streams. */
const WIRE_FIELDS: Partial<Record<FilterField, string>> = {
  status: "status",
  tag: "tags",
  responsible: "responsible_user",
  participant: "user_id",
  mentioned: "mentioned_user_id",
  text: "text",
};

/** Saved filters of streams with long ids name the responsible person so. */
const RESPONSIBLE_ID = "responsible_user_id";

/** What the service is asked for; nothing while the filters are off. With the stream's id, as its saved filters are. */
export function streamFiltersToWire(
  { enabled, conditions }: Pick<StreamFilters, "enabled" | "conditions">,
  streamId?: string,
): FilterCondition[] {
  // "42" is a short id and a UUID a long one. Without a stream id the short form of the
  // responsible person's name is used.
  const hasLongId = streamId !== undefined && !/^-?\d+$/.test(normalizeWireId(streamId) ?? "");
  return enabled ? conditions.flatMap((condition) => toWire(condition, hasLongId)) : [];
}

/**
 * An empty result means that the condition doesn't narrow the request.
 */
function toWire(condition: StreamFilterCondition, hasLongId: boolean): FilterCondition[] {
  if ("fieldCustomId" in condition) return customToWire(condition);
  const { field, values, exclude } = condition;
  if (values.length === 0) return [];
  if (field === "deadline") return deadlineToWire(condition);
  if (field === "tag") {
    // Each tag becomes a condition of its own: excluding "a" and "b" gives two times "not eq", not
    // one "not one of".
    return values.map((tag) => ({ field: "tags", operation: exclude ? "not eq" : "eq", values: [tag] }));
  }
  const operation = operationToWire(condition, values);
  const name = field === "responsible" && hasLongId ? RESPONSIBLE_ID : WIRE_FIELDS[field];
  // A contact has no entry in WIRE_FIELDS, so its condition ends here without a name and is left
  // out.
  return name && operation ? [{ field: name, operation, values }] : [];
}

/**
 * Gives null for the comparisons by order, which only deadlines support here. For the rest the
 * number of values matters: "eq" with one value stays "eq", with two it becomes "one of", while
 * "in" is "one of" even for a single value.
 */
function operationToWire(
  { operation, exclude }: StreamFilterCondition,
  { length }: readonly string[],
): string | null {
  if (operation !== "eq" && operation !== "neq" && operation !== "in") return null;
  // "neq" together with exclude is still one negation; the two don't cancel out.
  const isNegative = exclude || operation === "neq";
  if (operation === "in" || length > 1) return isNegative ? "not one of" : "one of";
  return isNegative ? "not eq" : "eq";
}

/** A switch that nobody ever touched has no value, and says "no" too. */
const NOT_SWITCHED_ON = { operation: "not eq", values: ["true"] };

function customToWire(condition: CustomFieldCondition): FilterCondition[] {
  const { fieldCustomId, fieldType } = condition;
  const id = toWireId(fieldCustomId);
  // Values that can't be encoded for the type are dropped before the operation is chosen. A number
  // field with "1e3" and "много" keeps only "1000" and is therefore asked with "eq", not "one of".
  const values = condition.values.flatMap((value) => encodeCustomFieldValue(fieldType, value) ?? []);
  const operation = operationToWire(condition, values);
  if (values.length === 0 || !operation) return [];
  if (fieldType === "BOOLEAN" && operation === "eq" && values[0] === "false") {
    return [{ field_custom_id: id, ...NOT_SWITCHED_ON }];
  }
  return [{ field_custom_id: id, operation, values }];
}

/** Days are those of the user's own clock. */
function deadlineToWire({ operation, values }: StreamFilterCondition): FilterCondition[] {
  const [first = "", second = ""] = values;
  // One unreadable day drops the whole condition: "2026-02-30" has no start, so nothing is asked
  // for.
  const condition = (wireOperation: string, ...times: (number | null)[]) =>
    times.includes(null) ? [] : [{ field: "deadline", operation: wireOperation, values: times }];
  switch (operation) {
    case "eq":
      // The service compares moments, so a day means everything from its first millisecond to its
      // last.
      return condition("between", startOfLocalDay(first), endOfLocalDay(first));
    case "gte":
      return condition("gte", startOfLocalDay(first));
    case "lte":
      // Counted to the end of the day, so the day itself is included.
      return condition("lte", endOfLocalDay(first));
    case "between":
      return condition("between", startOfLocalDay(first), endOfLocalDay(second)).map((between) => ({
        ...between,
        values: between.values.toSorted((a, b) => Number(a) - Number(b)),
      }));
    default:
      return [];
  }
}

/**
 * Negation is always read as exclude, never as "neq", so "not eq" comes back as "eq" with exclude
 * set. Words that aren't here are understood for deadlines only.
 */
const OPERATIONS = new Map<string, { operation: Operation; exclude: boolean }>([
  ["eq", { operation: "eq", exclude: false }],
  ["not eq", { operation: "eq", exclude: true }],
  ["one of", { operation: "in", exclude: false }],
  ["not one of", { operation: "in", exclude: true }],
]);

/**
 * WIRE_FIELDS turned round, with the long name added, so both names of the responsible person lead
 * to the same field.
 */
const FIELDS = new Map<string | undefined, FilterField>([
  ...Object.entries(WIRE_FIELDS).map(([field, name]) => [name, field as FilterField] as const),
  [RESPONSIBLE_ID, "responsible"],
]);

/** A saved filter as it can be edited; what this client can't show is left out. */
export function savedFilterToConditions(
  saved: readonly FilterCondition[],
  customFields: readonly CustomFieldDefinition[],
): StreamFilterCondition[] {
  return saved.flatMap((condition) => fromWire(condition, customFields) ?? []);
}

function fromWire(
  { field, field_custom_id, operation: word, values }: FilterCondition,
  customFields: readonly CustomFieldDefinition[],
): StreamFilterCondition | null {
  // Conditions on the wire carry no id, so a new one is made for the editor, which removes
  // conditions by it.
  const id = newFilterConditionId();
  if (field === "deadline") {
    const deadline = deadlineFromWire(word, values);
    return deadline && { id, field, exclude: false, ...deadline };
  }
  const operation = OPERATIONS.get(word);
  if (!operation) return null;
  // Turns the values into trimmed texts with the given reader and drops those that come out empty.
  const texts = (read: (value: string | number) => string) =>
    values.flatMap((value) =>
      typeof value === "string" || typeof value === "number" ? read(value).trim() || [] : [],
    );

  const fieldCustomId = normalizeWireId(field_custom_id);
  if (fieldCustomId) {
    const definition = customFields.find((other) => other.id === fieldCustomId);
    // Without a definition of a known type the value is treated as text, so a condition on a
    // deleted field can still be shown.
    const fieldType = isCustomFieldType(definition?.type) ? definition.type : "TEXT";
    const fieldName = definition?.name ?? translate("Удалённое поле");
    const about = { id, fieldCustomId, fieldType, fieldName };
    const decoded = texts((value) => decodeCustomFieldValue(fieldType, value));
    // The way back from NOT_SWITCHED_ON: "not eq" "true" is shown as the switch being off, the way
    // the user chose it.
    if (fieldType === "BOOLEAN" && word === NOT_SWITCHED_ON.operation && decoded[0] === "true") {
      return { ...about, operation: "eq", exclude: false, values: ["false"] };
    }
    return decoded.length > 0 ? { ...about, ...operation, values: decoded } : null;
  }
  const known = FIELDS.get(field);
  const plain = texts(String);
  return known && plain.length > 0 ? { id, ...operation, values: plain, field: known } : null;
}

function deadlineFromWire(
  word: string,
  values: readonly unknown[],
): { operation: Operation; values: string[] } | null {
  // Moments become days, so the time within a day is lost here; deadlineToWire puts the start or
  // the end of the day back.
  const [from = "", to = ""] = values.map((value) => toDateInputValue(toTimestampMs(value)));
  if (!from) return null;
  switch (word) {
    case "between":
      if (!to) return null;
      // A single day is sent as a range, so a range within one day is read as "eq": from the start
      // of 5 March to its last millisecond gives ["2026-03-05"].
      return from === to ? { operation: "eq", values: [from] } : { operation: "between", values: [from, to] };
    case "gte":
    // An edited condition has no strict comparison, so "gt" is shown as "gte", and "lt" as "lte".
    case "gt":
      return { operation: "gte", values: [from] };
    case "lte":
    case "lt":
      return { operation: "lte", values: [from] };
    case "eq":
      return { operation: "eq", values: [from] };
    default:
      return null;
  }
}
