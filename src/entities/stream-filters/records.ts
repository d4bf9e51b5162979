import { type CustomFieldType, isCustomFieldType } from "@/entities/streams/customFields";
import { asFilledText, asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { flag, id, kind, listOf, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";

const FILTER_FIELDS = [
  "status",
  "tag",
  "responsible",
  "participant",
  "mentioned",
  "deadline",
  "contact_value",
  "text",
] as const;
export type FilterField = (typeof FILTER_FIELDS)[number];

const comparison = {
  id: text("id"),
  operation: oneOf("eq", "neq", "in", "gte", "lte", "between")("operation"),
  /** Ids, texts or days like "2026-03-05". */
  values: listOf(asFilledText)("values").or([]),
  /** The chats that don't fit are shown. */
  exclude: flag("exclude").or(false),
};

type FieldCondition = Parsed<typeof parseFieldCondition>;
const parseFieldCondition = record({ ...comparison, field: oneOf(...FILTER_FIELDS)("field") });

export type CustomFieldCondition = Parsed<typeof parseCustomFieldCondition>;
const parseCustomFieldCondition = record({
  ...comparison,
  fieldCustomId: id("fieldCustomId"),
  fieldType: kind((type): CustomFieldType | null => (isCustomFieldType(type) ? type : null))("fieldType"),
  /** As it was called when the condition was made: the field may be gone by now. */
  fieldName: text("fieldName").optional,
});

/** One thing that the shown chats have in common, as the user put it together. */
export type StreamFilterCondition = FieldCondition | CustomFieldCondition;
export type NewFilterCondition = Omit<FieldCondition, "id"> | Omit<CustomFieldCondition, "id">;

export interface StreamFilters {
  /** Conditions that don't apply now are kept. */
  enabled: boolean;
  conditions: StreamFilterCondition[];
  ui: { open: boolean };
}

export const newFilterConditionId = () =>
  `${Date.now().toString(16)}-${Math.random().toString(16).slice(2, 8).padEnd(6, "0")}`;

/** The first version had one value in each condition, and said in a word whether it excludes. */
function readOldestCondition(stored: unknown): FieldCondition | null {
  const { id, field, value, mode } = asRecord(stored) ?? {};
  return parseFieldCondition({
    id: asText(id) ?? newFilterConditionId(),
    field,
    operation: "eq",
    values: [value],
    exclude: mode === "exclude",
  });
}

export const FILTERS_VERSION = 4;
const CONDITION_READERS = new Map<unknown, (stored: unknown) => StreamFilterCondition | null>([
  [1, parseFieldCondition],
  [2, parseFieldCondition],
  [3, parseFieldCondition],
  [FILTERS_VERSION, (stored) => parseCustomFieldCondition(stored) ?? parseFieldCondition(stored)],
]);

/** Whatever version of the client has stored them. */
export function readStoredFilters(stored: unknown, wasLeftOpen: boolean): StreamFilters {
  const { v, enabled, conditions, ui } = asRecord(stored) ?? {};
  const open = asRecord(ui)?.open;
  return {
    enabled: enabled === true,
    conditions: parseList(conditions, CONDITION_READERS.get(v) ?? readOldestCondition),
    ui: { open: typeof open === "boolean" ? open : wasLeftOpen || Boolean(open) },
  };
}
