/*
 * Holds the rules by which a filter condition is put together, apart from any drawing. Built-in
 * and custom fields become targets, and the kind of a target decides which operators it offers and
 * where its values are read from. An editor starts a draft on a target, patches it as one types or
 * chooses, and asks draftToCondition for the result, which is null until the draft says enough.
 * Nothing here changes its input, so the question can be asked on every render. The popover and
 * the sheet share these rules except for tags and ranges.
 */
import {
  AtSign,
  CalendarDays,
  CircleDot,
  Contact,
  Eye,
  type LucideIcon,
  Tag,
  TextSearch,
  UserCheck,
  UsersRound,
} from "lucide-react";
import type { FilterOptions } from "@/entities/stream-filters/options";
import {
  type CustomFilterField,
  customFilterFields,
  isFilterableType,
} from "@/entities/stream-filters/options";
import type { FilterField, NewFilterCondition } from "@/entities/stream-filters/records";
import { filterFieldLabel } from "@/entities/stream-filters/texts";
import { isSelectFieldType } from "@/entities/streams/customFields";
import { readNumber } from "@/shared/lib/text/typedNumber";

/** How the values of a condition are chosen. */
type ValueKind = "text" | "number" | "boolean" | "options" | "people" | "tags" | "deadline";

type About =
  { field: FilterField } | { fieldCustomId: string; fieldType: CustomFilterField["type"]; fieldName: string };

/** What a condition can be about. */
export interface FilterTarget {
  /**
   * The name of a built-in field, or "cf:" and the id of a custom one, so that the two sorts don't
   * collide.
   */
  key: string;
  label: string;
  icon: LucideIcon;
  kind: ValueKind;
  /**
   * Spread into the finished condition as it is, so its properties are those of a condition.
   */
  about: About;
  options: readonly { id: string; name: string; color?: string }[];
  /** Such conditions can't be asked of the service yet. */
  isDisabled: boolean;
}

const FIELD_LOOKS: Record<FilterField, { icon: LucideIcon; kind: ValueKind }> = {
  text: { icon: TextSearch, kind: "text" },
  participant: { icon: UsersRound, kind: "people" },
  mentioned: { icon: AtSign, kind: "people" },
  responsible: { icon: UserCheck, kind: "people" },
  status: { icon: CircleDot, kind: "options" },
  tag: { icon: Tag, kind: "tags" },
  deadline: { icon: CalendarDays, kind: "deadline" },
  contact_value: { icon: Contact, kind: "tags" },
};

export const DISABLED_HINT = "Фильтр по датам появится после обновления сервера";

/**
 * Built-in fields keep the given order and custom ones follow. Options that are switched off are
 * left out, but a custom field that can't be filtered by stays in the list, marked as disabled, so
 * that an editor can show it with a hint.
 */
export function filterTargets(fields: readonly FilterField[], options: FilterOptions): FilterTarget[] {
  return [
    ...fields.map((field) => ({
      ...FIELD_LOOKS[field],
      key: field,
      label: filterFieldLabel(field),
      about: { field },
      isDisabled: false,
      options: field === "status" ? options.statuses : [],
    })),
    ...customFilterFields(options.customFieldDefs).map(({ id, name, type, values = [] }) => ({
      key: `cf:${id}`,
      label: name,
      icon: Eye,
      kind: customKind(type),
      about: { fieldCustomId: id, fieldType: type, fieldName: name },
      options: values.filter(({ enabled }) => enabled),
      isDisabled: !isFilterableType(type),
    })),
  ];
}

/**
 * A type that isn't named here falls back to a plain text field.
 */
function customKind(type: CustomFilterField["type"]): ValueKind {
  if (isSelectFieldType(type)) return "options";
  if (type === "USER" || type === "USERS") return "people";
  if (type === "BOOLEAN") return "boolean";
  return type === "NUMBER" ? "number" : "text";
}

/**
 * Splits an operator into the two properties that a condition stores. Negation is the exclude
 * flag, not an operation of its own: not_one_of becomes "in" with exclude set.
 */
const COMPARISONS = {
  one_of: { operation: "in", exclude: false },
  eq: { operation: "eq", exclude: false },
  not_one_of: { operation: "in", exclude: true },
  not_eq: { operation: "eq", exclude: true },
  gte: { operation: "gte", exclude: false },
  lte: { operation: "lte", exclude: false },
  between: { operation: "between", exclude: false },
} as const;

export type Operator = keyof typeof COMPARISONS;

/**
 * The order matters, because a new draft starts with the first entry: a status with one_of, a
 * deadline with eq. Options, people and tags take the default branch.
 */
export function operatorsOf({ kind }: FilterTarget): readonly Operator[] {
  switch (kind) {
    case "deadline":
      return ["eq", "gte", "lte", "between"];
    case "boolean":
      return ["eq"];
    case "text":
    case "number":
      return ["eq", "not_eq"];
    default:
      return ["one_of", "eq", "not_one_of", "not_eq"];
  }
}

/** Where conditions are put together. */
export type FilterEditor = "popover" | "sheet";

/** A condition that is being put together. */
export interface ConditionDraft {
  editor: FilterEditor;
  target: FilterTarget;
  operator: Operator;
  values: readonly string[];
  /** What stands in the text field. */
  typed: string;
}

export const newConditionDraft = (editor: FilterEditor, target: FilterTarget): ConditionDraft => ({
  editor,
  target,
  values: [],
  typed: "",
  operator: operatorsOf(target)[0] ?? "eq",
});

const MAX_TAG_LENGTH = 50;

/**
 * Gives back the same array when the text is blank or the tag is known. In the popover "A" beside
 * "a" counts as known, and a tag is cut to 50 characters before it is compared, so two long ones
 * with the same beginning are one. In the sheet case matters and nothing is cut.
 */
export function withTag({ editor, values: tags, typed }: ConditionDraft): readonly string[] {
  const isInSheet = editor === "sheet";
  const tag = isInSheet ? typed.trim() : typed.trim().slice(0, MAX_TAG_LENGTH);
  const written = (text: string) => (isInSheet ? text : text.toLowerCase());
  const isKnown = tags.some((other) => written(other) === written(tag));
  return tag && !isKnown ? [...tags, tag] : tags;
}

/**
 * The kind tells where the values are: tags in the list and the field together, numbers and texts
 * in the field alone, the rest in the list. A typed " 1,5" gives "1.5", while "24-30" is no number
 * and gives no value.
 */
function valuesOf(draft: ConditionDraft): readonly string[] {
  const { target, values, typed } = draft;
  if (target.kind === "tags") return withTag(draft);
  if (target.kind === "number") {
    const number = readNumber(typed);
    return number === null ? [] : [String(number)];
  }
  if (target.kind !== "text") return values;
  return typed.trim() ? [typed.trim()] : [];
}

/**
 * Compares the ends as strings, which is right for dates such as "2026-03-05" and "2026-03-01",
 * where the year comes first and the parts have a fixed width. Equal ends or a missing one don't
 * count as reversed.
 */
export const isRangeReversed = ({ operator, values: [from, to] }: ConditionDraft) =>
  operator === "between" && Boolean(from && to && from > to);

/** Null while it says nothing yet. The sheet takes half a range too, which filters nothing until it is whole. */
export function draftToCondition(draft: ConditionDraft): NewFilterCondition | null {
  const { editor, target, operator } = draft;
  // Copied because valuesOf can return the draft's own array, which the condition should not
  // share.
  const values = [...valuesOf(draft)];
  // With between and "2026-03-05" alone the popover gets null, while the sheet gets a condition
  // with one value.
  const needed = operator === "between" && editor === "popover" ? 2 : 1;
  if (values.length < needed || isRangeReversed(draft)) return null;
  return { ...target.about, ...COMPARISONS[operator], values };
}
