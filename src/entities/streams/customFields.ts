import { readNumber } from "@/shared/lib/text/typedNumber";
import { asList } from "@/shared/lib/wire/fields";
import { isUuid, normalizeWireId, toWireEntityId } from "@/shared/lib/wire/wireId";
import type { CustomFieldDefinition } from "./records";

/** Russian: shown through `translate`. */
export const CUSTOM_FIELD_TYPE_LABELS = {
  TEXT: "Текст",
  NUMBER: "Число",
  DATE: "Дата",
  DATETIME: "Дата и время",
  BOOLEAN: "Да/Нет",
  SELECT: "Список",
  MULTISELECT: "Мульти-список",
  USER: "Пользователь",
  USERS: "Пользователи",
  LINK: "Ссылка",
} as const;

export type CustomFieldType = keyof typeof CUSTOM_FIELD_TYPE_LABELS;

/** In the order in which they are offered. */
export const CUSTOM_FIELD_TYPES = Object.keys(CUSTOM_FIELD_TYPE_LABELS) as CustomFieldType[];

export const isCustomFieldType = (value: unknown): value is CustomFieldType =>
  CUSTOM_FIELD_TYPES.some((type) => type === value);

export const isSelectFieldType = (type: unknown): type is "SELECT" | "MULTISELECT" =>
  type === "SELECT" || type === "MULTISELECT";

/** For a stream that is being saved; without ids for one that is being made. */
export function customFieldToWire(
  field: CustomFieldDefinition,
  index: number,
  { includeId }: { includeId: boolean },
): object {
  const idOf = (id: string) => {
    const wireId = includeId ? toWireEntityId(id) : null;
    return wireId === null ? {} : { id: wireId };
  };
  return {
    ...idOf(field.id),
    name: field.name,
    type: field.type,
    enabled: field.enabled,
    is_required: field.isRequired,
    default_value: field.defaultValue,
    position: index,
    ...(isSelectFieldType(field.type) && {
      values: (field.values ?? []).map((option, position) => ({
        ...idOf(option.id),
        name: option.name,
        default: option.default,
        // Saving the stream must not offer an option again that was retired.
        enabled: option.enabled,
        position,
      })),
    }),
  };
}

/** What a filter compares the field with; null for what can't be compared so. */
export function encodeCustomFieldValue(type: string, text: string): string | null {
  switch (type) {
    case "SELECT":
    case "MULTISELECT":
    case "USER":
    case "USERS":
      return isUuid(text) ? JSON.stringify(text) : numberText(text);
    case "NUMBER":
      return numberText(text);
    case "BOOLEAN":
      return text === "true" || text === "false" ? text : null;
    case "TEXT":
    case "LINK":
      return JSON.stringify(text);
    default:
      return null;
  }
}

function numberText(text: string): string | null {
  const number = readNumber(text);
  return number === null ? null : String(number);
}

/** What a saved filter compares with, as it was typed or chosen. */
export function decodeCustomFieldValue(type: string, value: string | number): string {
  if (typeof value === "number" || type === "NUMBER" || type === "BOOLEAN") return String(value);
  try {
    const text: unknown = JSON.parse(value);
    return typeof text === "string" ? text : value;
  } catch {
    return value;
  }
}

type Options = Pick<CustomFieldDefinition, "values">;

/** Older values name the option instead of its id. */
export function resolveSelectOptionId({ values: options = [] }: Options, value: unknown): string | null {
  const id = normalizeWireId(value);
  const found = options.find((option) => option.id === id) ?? options.find(({ name }) => name === value);
  return value === "" ? null : (found?.id ?? null);
}

export function resolveSelectOptionIds(field: Options, values: unknown): string[] {
  return [...new Set(asList(values).flatMap((value) => resolveSelectOptionId(field, value) ?? []))];
}
