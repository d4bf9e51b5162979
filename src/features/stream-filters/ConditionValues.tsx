/*
 * Renders the input that suits the kind of target in a condition draft: rows to tick, yes or no,
 * days, tags or a text field. It keeps no state of its own: what is shown comes from the draft,
 * and each change goes back through onChange as a patch for the owner to merge. Picked values
 * travel in `values`, while raw text from the text field travels in `typed`.
 */
import { Check } from "lucide-react";
import { statusTint } from "@/entities/streams/statusTints";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { readNumber } from "@/shared/lib/text/typedNumber";
import { Input } from "@/shared/ui/Input";
import { DateField } from "@/shared/ui/pickers/DateField";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { type ConditionDraft, isRangeReversed } from "./conditionDraft";
import { TagInput } from "./TagInput";

export interface ConditionValuesProps {
  draft: ConditionDraft;
  /**
   * Receives just the fields that change; the owner must keep the others.
   */
  onChange: (patch: Partial<ConditionDraft>) => void;
}

/** What a condition compares with; people are chosen elsewhere. */
export function ConditionValues({ draft, onChange }: ConditionValuesProps) {
  const { t } = useI18n();
  const { target, values, typed } = draft;
  switch (target.kind) {
    case "options":
      return <OptionRows draft={draft} onChange={onChange} />;
    case "boolean":
      // The draft holds text, so the answer is kept as the word "true" or "false", not as a
      // boolean. Until one is picked, neither is selected.
      return (
        <SegmentedChoice
          label={target.label}
          options={[
            { value: "true", text: t("Да") },
            { value: "false", text: t("Нет") },
          ]}
          value={values[0] ?? null}
          onChange={(value) => onChange({ values: [value] })}
        />
      );
    case "deadline":
      return <DeadlineInput draft={draft} onChange={onChange} />;
    case "tags":
      return <TagInput draft={draft} onChange={onChange} />;
    // Text and numbers share one field. What is typed is stored as it stands, so a half-written
    // number isn't altered under the user's hands. A number field is marked invalid when it has
    // some text that can't be read as a number; a blank one isn't marked.
    default: {
      // Of the targets that get this far, one whose `about` has a `field` is treated as the search
      // in titles and messages and gets its own wording.
      const isTitle = "field" in target.about;
      const isNumber = target.kind === "number";
      return (
        <Input
          autoFocus
          inputMode={isNumber ? "decimal" : undefined}
          aria-invalid={(isNumber && typed.trim() !== "" && readNumber(typed) === null) || undefined}
          value={typed}
          placeholder={isTitle ? t("Часть названия или слово из переписки") : t("Значение")}
          aria-label={isTitle ? t("Название или текст") : t("Значение")}
          onChange={(event) => onChange({ typed: event.target.value })}
        />
      );
    }
  }
}

/**
 * A list of options of which several can be ticked. Each row is one button with the role of a
 * checkbox, and its tick is drawn from aria-checked, so the look and the announced state can't
 * drift apart.
 */
function OptionRows({ draft: { target, values }, onChange }: ConditionValuesProps) {
  const { t } = useI18n();
  // Always sends a new full list: with [a, b], pressing a gives [b], and pressing c gives [a, b,
  // c].
  const toggle = (id: string) =>
    onChange({ values: values.includes(id) ? values.filter((other) => other !== id) : [...values, id] });
  if (target.options.length === 0) {
    return <p className="px-2 py-1.5 text-muted-foreground text-sm">{t("Нет опций")}</p>;
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't scroll
    <div role="group" aria-label={target.label} className="max-h-60 overflow-y-auto max-md:max-h-none">
      {target.options.map(({ id, name, color }) => (
        // biome-ignore lint/a11y/useSemanticElements: the whole row is the box to tick
        <button
          key={id}
          type="button"
          role="checkbox"
          aria-checked={values.includes(id)}
          onClick={() => toggle(id)}
          className="group flex h-8 w-full items-center gap-2.5 rounded-md px-2 text-start text-sm outline-none hover:bg-accent focus-visible:focus-ring-inside max-md:h-12 max-md:rounded-none max-md:border-b max-md:px-1 max-md:text-base"
        >
          <span className="flex size-4 shrink-0 items-center justify-center rounded-xs border border-input bg-card group-aria-checked:border-transparent group-aria-checked:bg-primary group-aria-checked:text-primary-foreground max-md:order-last max-md:size-5 max-md:rounded-full">
            <Check
              aria-hidden
              className="size-3.5 opacity-0 [stroke-width:2.5] group-aria-checked:opacity-100"
            />
          </span>
          {color !== undefined && (
            <span
              aria-hidden
              className="size-2 shrink-0 rounded-full max-md:size-2.5"
              style={{ backgroundColor: statusTint(color, 1) }}
            />
          )}
          <span className="min-w-0 flex-1 truncate">{name}</span>
        </button>
      ))}
    </div>
  );
}

/**
 * One day for most operators, two for "between". Position carries the meaning: the first value is
 * the start and the second is the end.
 */
function DeadlineInput({ draft, onChange }: ConditionValuesProps) {
  const { t } = useI18n();
  const [from = "", to = ""] = draft.values;
  // The sheet puts a label on each date field; elsewhere the label is left out.
  const isInSheet = draft.editor === "sheet";
  if (draft.operator !== "between") {
    return (
      <DateField
        value={from}
        label={isInSheet ? t("Дата") : undefined}
        onChange={(day) => onChange({ values: [day] })}
      />
    );
  }
  // The end can't be picked before the start, because a lone end would land in the list behind an
  // empty start. Changing the start keeps an end that is already set, and without one the list has
  // a single day. A reversed range, such as 9 May to 5 May, is still stored in the draft and
  // answered with a message.
  return (
    <div className="flex flex-col gap-2">
      <DateField
        value={from}
        label={isInSheet ? t("Дата") : undefined}
        placeholder={t("Начало диапазона")}
        onChange={(day) => onChange({ values: to ? [day, to] : [day] })}
      />
      <DateField
        value={to}
        label={isInSheet ? t("Дата по") : undefined}
        placeholder={t("Конец диапазона")}
        disabled={!from}
        onChange={(day) => onChange({ values: [from, day] })}
      />
      {isRangeReversed(draft) && (
        <p role="alert" className="text-destructive text-xs">
          {t("Начало должно быть раньше конца")}
        </p>
      )}
    </div>
  );
}
