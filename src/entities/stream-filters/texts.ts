/*
 * Puts filter conditions and the failures of saved filters into words for the user.
 * describeFilterCondition splits by the kind of condition: custom fields, free text, deadlines,
 * and the rest, whose ids are looked up in the lists of FilterOptions. Those lists may be still
 * loading or may lack something deleted, so each lookup has a text to fall back on. The error
 * functions stand apart and go by the code or status of the failure.
 */
import { isSelectFieldType } from "@/entities/streams/customFields";
import { startOfLocalDay } from "@/shared/lib/format/dates";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";
import { writeNumber } from "@/shared/lib/text/typedNumber";
import type { FilterOptions } from "./options";
import type { CustomFieldCondition, FilterField, StreamFilterCondition } from "./records";

const FIELD_LABELS: Record<FilterField, string> = {
  status: "Статус",
  tag: "Тег",
  responsible: "Ответственный",
  participant: "Участник",
  mentioned: "Упомянут",
  deadline: "Дедлайн",
  contact_value: "Контакт",
  text: "Название или текст",
};

export const filterFieldLabel = (field: FilterField) => translate(FIELD_LABELS[field]);

/** A condition in words: what is compared, and with what. */
export function describeFilterCondition(
  condition: StreamFilterCondition,
  options: FilterOptions,
): { label: string; value: string } {
  // Exclusion is said in the label, before the name, so the value reads the same in both cases.
  const labelled = (name: string, value: string) => ({
    label: condition.exclude ? `${translate("Исключить")} ${name}:` : `${name}:`,
    value,
  });
  if ("fieldCustomId" in condition) {
    return labelled(customFieldName(condition, options), customValueText(condition, options));
  }
  const { field, values, exclude } = condition;
  // Here the label is the verb itself, "contains" or "doesn't contain", and the field's name isn't
  // shown.
  if (field === "text") {
    return { label: translate(exclude ? "Не содержит" : "Содержит"), value: quoted(values) };
  }
  const name = filterFieldLabel(field);
  // Exclusion isn't mentioned for a deadline, and deadlineToWire doesn't look at it either.
  return field === "deadline"
    ? { label: `${name}:`, value: deadlineText(condition) }
    : labelled(name, values.map((value) => valueText(field, value, options)).join(", "));
}

const quoted = (values: readonly string[]) => values.map((value) => `«${value}»`).join(", ");

function deadlineText({ operation, values }: StreamFilterCondition): string {
  // A bound that hasn't been filled in shows as "…": ["2026-03-05"] with "between" gives
  // 05.03.2026 for from and "…" for to. The one-sided operations use just the first value.
  const [from = "…", to = "…"] = values.map(formatFilterDate);
  switch (operation) {
    case "gte":
      return `>= ${from}`;
    case "lte":
      return `<= ${from}`;
    case "between":
      return translate("между {{from}} и {{to}}", { from, to });
    default:
      return `= ${from}`;
  }
}

function formatFilterDate(text: string): string {
  const day = startOfLocalDay(text);
  // What can't be read as a day is shown as it was typed.
  return day === null ? text : formatDate(day, { day: "2-digit", month: "2-digit", year: "numeric" });
}

function valueText(field: FilterField, value: string, { users, statuses }: FilterOptions): string {
  switch (field) {
    case "status": {
      // An id goes first, over all statuses; only if none has it is the value taken for a name. So
      // a status whose name equals another's id can't shadow it.
      const status = statuses.find(({ id }) => id === value) ?? statuses.find(({ name }) => name === value);
      return status?.name ?? unknownText(value, statuses, "Удалённый статус");
    }
    case "participant":
    case "responsible":
    case "mentioned":
      // An empty name is kept, since only a missing user leads to the fallback.
      return userName(value, users) ?? unknownText(value, users, "Неизвестный");
    default:
      return value;
  }
}

/**
 * A condition may hold either of a user's two ids, so both are compared.
 */
const userName = (id: string, users: FilterOptions["users"]) =>
  users.find((user) => user.id === id || user.uuid === id)?.name;

/** An id says nothing to anybody. While the names are loading it isn't gone yet. */
function unknownText(value: string, known: readonly unknown[], fallback: string): string {
  // Only what looks like an id is replaced: all digits, such as "42", or the beginning of a UUID,
  // such as "0b7f8a52-6f0e-". Other texts, a status name for one, can be read as they are.
  if (!/^(\d+$|[\da-f]{8}-[\da-f]{4}-)/i.test(value)) return value;
  return known.length > 0 ? translate(fallback) : "…";
}

const definitionOf = ({ fieldCustomId }: CustomFieldCondition, { customFieldDefs }: FilterOptions) =>
  customFieldDefs.find(({ id }) => id === fieldCustomId);

/**
 * The field's present name goes first, so a renamed field is shown correctly. The name kept in the
 * condition serves when the definition is gone or not loaded, and the number is the last resort.
 */
const customFieldName = (condition: CustomFieldCondition, options: FilterOptions) =>
  definitionOf(condition, options)?.name ??
  condition.fieldName ??
  translate("Поле #{{id}}", { id: condition.fieldCustomId });

function customValueText(condition: CustomFieldCondition, options: FilterOptions): string {
  const definition = definitionOf(condition, options);
  // The definition's type wins over the one stored with the condition, which is needed only when
  // there is no definition.
  const type = definition?.type ?? condition.fieldType;
  const textOf = (value: string): string => {
    // Select fields store the id of the option. Without a matching option the raw value is shown.
    if (isSelectFieldType(type)) return definition?.values?.find(({ id }) => id === value)?.name ?? value;
    // Unlike participants, an unknown person here is shown by id, as "#5", whether or not the
    // users have loaded.
    if (type === "USER" || type === "USERS") return userName(value, options.users) ?? `#${value}`;
    if (type === "NUMBER") return writeNumber(value);
    if (type === "BOOLEAN" && value === "true") return translate("Да");
    if (type === "BOOLEAN" && value === "false") return translate("Нет");
    return value;
  };
  return condition.values.map(textOf).join(", ");
}

const SAVED_FILTER_ERRORS: Record<string, string> = {
  NAME_REQUIRED: "Введите название фильтра",
  NAME_TOO_LONG: "Название длиннее 64 символов",
  SAVED_FILTER_NAME_TAKEN: "Фильтр с таким названием уже есть",
  SAVED_FILTERS_LIMIT_REACHED: "В команде уже 50 фильтров — удалите лишние",
  INVALID_FILTER: "Такие условия сохранить нельзя",
  SAVED_FILTER_NOT_FOUND: "Фильтр уже удалён",
  SERVICE_UNAVAILABLE: "Сервис недоступен — попробуйте ещё раз",
};

/**
 * A code without words of its own, or an error without a code, gets the general phrase about not
 * saving.
 */
export const savedFilterErrorText = (error: unknown) =>
  translate(
    SAVED_FILTER_ERRORS[extractErrorCode(error) ?? ""] ?? "Не удалось сохранить фильтр — попробуйте ещё раз",
  );

/** Older services save no filters. */
export const isSavedFiltersRouteMissing = (error: unknown) =>
  error instanceof ApiError &&
  error.status === 404 &&
  error.errorCode !== "STREAM_NOT_FOUND" &&
  error.errorCode !== "SAVED_FILTER_NOT_FOUND";
