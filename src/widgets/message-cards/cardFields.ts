import { type CardBlock, splitChecked } from "@/entities/messages/cards";
import { combineLocalDateTime, toDateInputValue, toTimeInputValue } from "@/shared/lib/format/dates";
import type { BlockOf } from "./cardState";

type Form = Readonly<Record<string, string>>;

/** What a field of a card holds, as its app is told: typed, else as the card came. Null for what is no field. */
function fieldText(block: CardBlock, form: Form): string | null {
  const typed = "id" in block && block.id !== undefined ? form[block.id] : undefined;
  switch (block.t) {
    case "input":
      return typed ?? block.value ?? "";
    case "select":
    case "choice":
      return typed ?? block.value ?? block.options[0]?.value ?? "";
    case "toggle":
      return typed ?? (block.value ? "1" : "0");
    case "slider":
    case "stepper":
      return typed ?? String(block.value ?? block.min);
    case "checklist":
      return joinChecked(block, checkedValues(block, form));
    case "date":
      return typed ?? (block.valueMs === undefined ? "" : toSeconds(block.valueMs));
    default:
      return null;
  }
}

/** Also of fields that nobody has touched. */
export function buildCardAnswerFields(blocks: readonly CardBlock[], form: Form): Record<string, string> {
  const fields: Record<string, string> = {};
  for (const block of blocks) {
    const text = fieldText(block, form);
    if (text !== null && "id" in block && block.id !== undefined) fields[block.id] = text;
  }
  return fields;
}

export interface CardEntry {
  text: string;
  /** What the card held there when it was entered. */
  upon: string;
}

/**
 * What was entered into a card that others answer too. Words stay when somebody saves the field meanwhile, ticks are
 * added to his, and any other choice gives way to the newer one.
 */
export function enteredUpon(
  blocks: readonly CardBlock[],
  entries: Readonly<Record<string, CardEntry>>,
): Record<string, string> {
  const form: Record<string, string> = {};
  for (const [id, entry] of Object.entries(entries)) {
    const block = blocks.find((block) => "id" in block && block.id === id);
    if (!block || entry.text === entry.upon) continue;
    if (block.t === "checklist") form[id] = mergeChecked(block, entry);
    else if (block.t === "input" || entry.upon === fieldText(block, {})) form[id] = entry.text;
  }
  return form;
}

type Range = BlockOf<"slider" | "stepper">;

export function rangeValue({ id, value, min }: Range, form: Form): number {
  const typed = form[id] === undefined ? Number.NaN : Number(form[id]);
  return Number.isFinite(typed) ? typed : (value ?? min);
}

/** Without the noise that steps like 0.1 add up to. */
export const stepRange = ({ step, min, max }: Range, value: number, direction: 1 | -1): string =>
  String(Number(Math.min(max, Math.max(min, value + direction * step)).toPrecision(12)));

type Checklist = BlockOf<"checklist">;

export function checkedValues({ id, options, values = [] }: Checklist, form: Form): ReadonlySet<string> {
  const typed = form[id];
  if (typed === undefined) return new Set(values);
  return new Set(
    splitChecked(
      typed,
      options.map(({ value }) => value),
    ),
  );
}

function mergeChecked(block: Checklist, { text, upon }: CardEntry): string {
  const read = (checked: string) => checkedValues(block, { [block.id]: checked });
  const [before, mine, saved] = [read(upon), read(text), checkedValues(block, {})];
  const values = block.options.map(({ value }) => value);
  const isMine = (value: string) => before.has(value) !== mine.has(value);
  return joinChecked(block, new Set(values.filter((value) => (isMine(value) ? mine : saved).has(value))));
}

export const joinChecked = ({ options }: Checklist, checked: ReadonlySet<string>): string =>
  options
    .map(({ value }) => value)
    .filter((value) => checked.has(value))
    .join(",");

const toSeconds = (ms: number) => String(Math.floor(ms / 1000));

/** For the browser's own date fields, in local time. */
export const dateFieldValue = (ms: number | undefined, hasTime = false): string =>
  toDateInputValue(ms) + (hasTime && ms !== undefined ? `T${toTimeInputValue(ms)}` : "");

export const dateValue = ({ id, valueMs }: BlockOf<"date">, form: Form): number | undefined =>
  form[id] === undefined ? valueMs : form[id] === "" ? undefined : Number(form[id]) * 1000;

/** The seconds of what was entered; empty for an empty field. */
export function readDateField(text: string): string {
  const [day = "", clock = "00:00"] = text.split("T");
  const time = combineLocalDateTime(day, clock.slice(0, 5));
  return time === null ? "" : toSeconds(time);
}
