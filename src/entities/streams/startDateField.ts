import type { CustomFieldDefinition } from "./records";

const START_DATE_FIELD_NAME = "start_date";

/** Every stream has this field built in, under its own name or its Russian label. */
const isStartDateFieldName = (name: string) => name === START_DATE_FIELD_NAME || name === "Дата начала";

const isStartDateField = ({ name }: Pick<CustomFieldDefinition, "name">) => isStartDateFieldName(name);

export function findStartDateFieldId(
  fields: readonly Pick<CustomFieldDefinition, "id" | "name">[] | null | undefined,
): string | null {
  return fields?.find(isStartDateField)?.id ?? null;
}
