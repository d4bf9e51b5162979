/*
 * Draws the form fields of a card: text, select, radio choice, switch, slider, stepper, checklist
 * and date. The fields keep no values of their own: they read the card's `form` under the block's
 * id, fall back to what the block suggests, and write changes back with `setField`. Values are
 * held as strings, so ranges, checked sets and dates are converted by helpers on the way in and
 * out. A lock on the card disables the controls.
 */
import { Minus, Plus } from "lucide-react";
import { type ReactNode, useId } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Checkbox } from "@/shared/ui/Checkbox";
import { Input } from "@/shared/ui/Input";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { Switch } from "@/shared/ui/Switch";
import { Textarea } from "@/shared/ui/Textarea";
import {
  checkedValues,
  dateFieldValue,
  dateValue,
  joinChecked,
  rangeValue,
  readDateField,
  stepRange,
} from "./cardFields";
import { OWN_GESTURES } from "./cardLooks";
import type { BlockOf, CardState } from "./cardState";

/**
 * There is no index here, unlike in blocks that send answers: the block's id alone finds the
 * value, so two fields with one id would share it.
 */
interface FieldProps<Block> {
  block: Block;
  card: CardState;
}

/**
 * The browser applies this to what is typed or pasted; a longer value set by the app is still
 * shown whole.
 */
const MAX_TEXT_LENGTH = 4000;
const TITLE_CLASS = "wrap-anywhere text-muted-foreground text-xs";

/**
 * Children are a function because the id is created here but needed on the control inside. Without
 * a title there is no label to point to, so no id is handed over, and a control that wants a name
 * must bring its own.
 */
function Field({
  title,
  children,
}: {
  title: string | undefined;
  children: (labelId?: string) => ReactNode;
}) {
  const labelId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1" {...OWN_GESTURES}>
      {title && (
        <span id={labelId} className={TITLE_CLASS}>
          {title}
        </span>
      )}
      {children(title && labelId)}
    </div>
  );
}

/**
 * `??` lets an empty string count as an entry: someone who clears the field sees it stay empty,
 * where `||` would bring the app's value back.
 */
export function CardInputField({ block, card }: FieldProps<BlockOf<"input">>) {
  const { id, title, placeholder, multiline } = block;
  const Control = multiline ? Textarea : Input;
  return (
    <Field title={title}>
      {(labelId) => (
        <Control
          aria-labelledby={labelId}
          placeholder={placeholder}
          maxLength={MAX_TEXT_LENGTH}
          value={card.form[id] ?? block.value ?? ""}
          disabled={card.isLocked}
          onChange={({ currentTarget }: { currentTarget: { value: string } }) =>
            card.setField(id, currentTarget.value)
          }
        />
      )}
    </Field>
  );
}

export function CardSelectField({ block, card }: FieldProps<BlockOf<"select" | "choice">>) {
  const { t } = useI18n();
  const { id, title, options } = block;
  // With neither an entry nor a suggestion the first option is shown as chosen. That is display
  // only, as nothing is written to the form until someone picks.
  const value = card.form[id] ?? block.value ?? options[0]?.value;
  // A value that matches no option leaves this undefined; the select then gets null and shows its
  // placeholder text.
  const chosen = options.find((option) => option.value === value);
  return (
    <Field title={title}>
      {(labelId) => (
        <Select
          value={chosen?.value ?? null}
          disabled={card.isLocked}
          onValueChange={(next) => next !== null && card.setField(id, next)}
        >
          <SelectTrigger aria-labelledby={labelId} className="w-full">
            <SelectValue>{chosen?.title ?? t("Выбрать…")}</SelectValue>
          </SelectTrigger>
          <SelectContent {...OWN_GESTURES}>
            {options.map((option) => (
              <SelectItem key={option.value} value={option.value}>
                {option.title}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
    </Field>
  );
}

/**
 * The form holds "1" for on and "0" for off. The block's own value counts only while the form has
 * no entry, so a switch turned off by hand stays off even if the app suggested on.
 */
export function CardToggleField({ block: { id, title, value }, card }: FieldProps<BlockOf<"toggle">>) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is its control
    <label className="flex items-center justify-between gap-3 text-ui" {...OWN_GESTURES}>
      <span className="min-w-0 truncate">{title}</span>
      <Switch
        size="sm"
        checked={card.form[id] === undefined ? value : card.form[id] === "1"}
        disabled={card.isLocked}
        onCheckedChange={(isOn) => card.setField(id, isOn ? "1" : "0")}
      />
    </label>
  );
}

export function CardSliderField({ block, card }: FieldProps<BlockOf<"slider" | "stepper">>) {
  const { t } = useI18n();
  const { id, title, min, max, step, suffix = "" } = block;
  // CardStepperField reads its number the same way, so both controls show one value for the same
  // block and form.
  const value = rangeValue(block, card.form);
  return (
    <div className="flex flex-col gap-1" {...OWN_GESTURES}>
      <span className={mergeClassNames(TITLE_CLASS, "flex justify-between gap-3")}>
        {title}
        <span className="ml-auto text-foreground tabular-nums">
          {value} {suffix}
        </span>
      </span>
      <input
        type="range"
        aria-label={title || t("Ползунок")}
        aria-valuetext={`${value} ${suffix}`.trim()}
        min={min}
        max={max}
        step={step}
        value={value}
        disabled={card.isLocked}
        className="h-5 w-full cursor-pointer rounded-full accent-primary outline-none focus-visible:focus-ring disabled:cursor-default disabled:opacity-45"
        onChange={({ currentTarget }) => card.setField(id, currentTarget.value)}
      />
    </div>
  );
}

/**
 * The button is 28px wide. On small screens an invisible layer reaches 8px past each side, which
 * makes 44px to tap without moving the layout; `relative` is what ties that layer to the button.
 */
const ROUND_BUTTON_CLASS =
  "relative flex size-7 shrink-0 items-center justify-center rounded-full bg-muted outline-none hover:bg-accent focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45 max-md:after:absolute max-md:after:-inset-2 [&_svg]:size-3.5";

export function CardStepperField({ block, card }: FieldProps<BlockOf<"slider" | "stepper">>) {
  const { t } = useI18n();
  const { id, title, min, max, suffix = "" } = block;
  const value = rangeValue(block, card.form);
  // Steps from the value on display, not from the raw form entry, so the first press also works
  // while the form is still empty.
  const move = (direction: 1 | -1) => card.setField(id, stepRange(block, value, direction));
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a line
    <div role="group" aria-label={title} className="flex items-center gap-2 text-ui" {...OWN_GESTURES}>
      <span className="wrap-anywhere min-w-0 flex-1">{title}</span>
      <button
        type="button"
        aria-label={t("Уменьшить")}
        className={ROUND_BUTTON_CLASS}
        disabled={card.isLocked || value <= min}
        onClick={() => move(-1)}
      >
        <Minus />
      </button>
      <output className="tabular-nums">
        {value} {suffix}
      </output>
      <button
        type="button"
        aria-label={t("Увеличить")}
        className={ROUND_BUTTON_CLASS}
        disabled={card.isLocked || value >= max}
        onClick={() => move(1)}
      >
        <Plus />
      </button>
    </div>
  );
}

export function CardChoiceField({ block, card }: FieldProps<BlockOf<"select" | "choice">>) {
  const { t } = useI18n();
  // Radios with the same name exclude each other across the page. A name made for each mounted
  // field keeps two cards with the same block id apart.
  const name = useId();
  const { id, title, options } = block;
  // Same order as in CardSelectField: entry, suggestion, first option. Here a value that matches
  // no option leaves all radios unchecked.
  const value = card.form[id] ?? block.value ?? options[0]?.value;
  // The title is repeated as `aria-label`, because this field doesn't use the label id. Each radio
  // is transparent and stretched over its label, so it still takes taps, focus and arrow keys,
  // while the label shows its state through the `has-` classes.
  return (
    <Field title={title}>
      {() => (
        <div
          role="radiogroup"
          aria-label={title || t("Выбор варианта")}
          className="flex w-fit max-w-full flex-wrap gap-0.5 rounded-lg bg-muted p-0.5"
        >
          {options.map((option) => (
            <label
              key={option.value}
              className="wrap-anywhere relative min-w-0 rounded-md px-2.5 py-1 text-ui has-checked:bg-card has-focus-visible:focus-ring has-checked:font-medium has-disabled:opacity-60 has-checked:shadow-xs max-md:flex max-md:min-h-touch max-md:items-center"
            >
              <input
                type="radio"
                name={name}
                className="absolute inset-0 size-full cursor-pointer opacity-0 disabled:cursor-default"
                checked={option.value === value}
                disabled={card.isLocked}
                onChange={() => card.setField(id, option.value)}
              />
              {option.title}
            </label>
          ))}
        </div>
      )}
    </Field>
  );
}

export function CardChecklistField({ block, card }: FieldProps<BlockOf<"checklist">>) {
  const checked = checkedValues(block, card.form);
  const toggle = (value: string, isOn: boolean) => {
    // Works on a copy, so the set this render was drawn from stays as it is.
    const next = new Set(checked);
    if (isOn) next.add(value);
    else next.delete(value);
    // The whole selection is written as one form value under the block's id, not one entry for
    // each option.
    card.setField(block.id, joinChecked(block, next));
  };
  return (
    <Field title={block.title}>
      {() =>
        block.options.map(({ value, title }) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is its control
          <label key={value} className="flex items-center gap-2 py-0.5 text-ui">
            <Checkbox
              checked={checked.has(value)}
              disabled={card.isLocked}
              onCheckedChange={(isOn) => toggle(value, isOn)}
            />
            <span className="wrap-anywhere min-w-0">{title}</span>
          </label>
        ))
      }
    </Field>
  );
}

/**
 * Being uncontrolled, the input reads its default only when it mounts. The key brings in new
 * values: when the card's `rev` goes from 3 to 4, or `valueMs` changes, a fresh input starts from
 * the current form or block.
 */
export function CardDateField({ block, card }: FieldProps<BlockOf<"date">>) {
  // `time` must go to each conversion as well as to the input type: a date input accepts only a
  // day, while a datetime-local one also needs hours and minutes, and the browser drops a value in
  // the wrong form.
  const { id, title, time, valueMs, minMs, maxMs } = block;
  return (
    <Field title={title}>
      {(labelId) => (
        <Input
          // Not controlled: a year that is being typed is no date yet.
          key={`${card.rev} ${valueMs}`}
          type={time ? "datetime-local" : "date"}
          aria-labelledby={labelId}
          min={dateFieldValue(minMs, time)}
          max={dateFieldValue(maxMs, time)}
          defaultValue={dateFieldValue(dateValue(block, card.form), time)}
          disabled={card.isLocked}
          onChange={({ currentTarget }) => card.setField(id, readDateField(currentTarget.value))}
        />
      )}
    </Field>
  );
}
