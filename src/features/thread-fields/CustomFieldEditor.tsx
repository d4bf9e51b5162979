import { ExternalLink, X } from "lucide-react";
import { useRef, useState } from "react";
import { resolveSelectOptionId, resolveSelectOptionIds } from "@/entities/streams/customFields";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import {
  combineLocalDateTime,
  noonOfLocalDay,
  toDateInputValue,
  toTimeInputValue,
} from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isHttpUrl } from "@/shared/lib/safeUrl";
import { asList } from "@/shared/lib/wire/fields";
import { toWireId } from "@/shared/lib/wire/wireId";
import { Input } from "@/shared/ui/Input";
import { DateField } from "@/shared/ui/pickers/DateField";
import { MultiSelect } from "@/shared/ui/pickers/MultiSelect";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { Switch } from "@/shared/ui/Switch";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { inputTextOf, parseDateValue, toStoredText } from "./customFieldValues";
import { PeopleFieldEditor } from "./PeopleFieldEditor";

export interface FieldEditorProps {
  field: CustomFieldDefinition;
  /** As the service keeps it, which may be older than the field's type. */
  value: unknown;
  /** `before`: of a list, as the user saw it. A failure was told to the user already. */
  onSave: (value: unknown, before?: readonly unknown[]) => Promise<void>;
  disabled?: boolean;
}

/** Looks like text in its row; the field shows under the pointer and in focus. */
const QUIET_FIELD =
  "-ms-2 border-transparent bg-transparent px-2 shadow-none hover:border-input md:text-ui [&>svg]:opacity-0 group-hover/field:[&>svg]:opacity-100 pointer-coarse:[&>svg]:opacity-100";
/** The same for parts of the kit that have their field inside. */
const QUIET_INSIDE =
  "-ms-2 flex-1 [&>:is(button,div)]:border-transparent [&>:is(button,div)]:bg-transparent [&>:is(button,div)]:ps-2 [&>:is(button,div)]:text-ui [&>:is(button,div)]:shadow-none [&>:is(button,div):hover]:border-input [&>*>svg]:opacity-0 group-hover/field:[&>*>svg]:opacity-100 pointer-coarse:[&>*>svg]:opacity-100";
/** Beside a calendar the longest dates would lose their year. */
const QUIET_DATE = `${QUIET_INSIDE} md:[&_svg]:hidden`;

const NO_OPTION = "__none__";

/** The value of one field, saved with every change. */
export function CustomFieldEditor(props: FieldEditorProps) {
  const { field, value, onSave, disabled } = props;
  const { t } = useI18n();
  // What failed was told, and the row shows the old value again.
  const save = (...change: Parameters<typeof onSave>) => void onSave(...change).catch(() => {});
  const options = (field.values ?? []).filter(({ enabled }) => enabled);

  switch (field.type) {
    case "DATE": {
      const day = parseDateValue(value);
      return (
        <>
          <DateField
            value={toDateInputValue(day)}
            onChange={(picked) => save(noonOfLocalDay(picked))}
            placeholder={t("Выберите дату")}
            disabled={disabled}
            className={QUIET_DATE}
          />
          {day !== null && !disabled && <ClearButton onClick={() => save(null)} />}
        </>
      );
    }
    case "DATETIME":
      return <DateTimeFieldEditor {...props} />;
    case "BOOLEAN":
      return (
        <Switch
          size="sm"
          aria-label={field.name}
          checked={value === true}
          disabled={disabled}
          onCheckedChange={(isOn) => save(isOn)}
        />
      );
    case "SELECT": {
      const chosenId = resolveSelectOptionId(field, value);
      const chosen = options.find(({ id }) => id === chosenId);
      return (
        <Select
          value={chosenId ?? NO_OPTION}
          disabled={disabled}
          onValueChange={(id) => id !== null && save(id === NO_OPTION ? null : toWireId(id))}
        >
          <SelectTrigger aria-label={field.name} className={`${QUIET_FIELD} flex-1 text-ui`}>
            {/* Empty for an option that was switched off. */}
            <SelectValue>{chosenId === null ? "—" : (chosen?.name ?? "")}</SelectValue>
          </SelectTrigger>
          <SelectContent>
            <SelectItem value={NO_OPTION}>—</SelectItem>
            {options.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      );
    }
    case "MULTISELECT":
      return (
        <MultiSelect
          placeholder="—"
          options={options.map(({ id, name }) => ({ id, label: name }))}
          selectedIds={resolveSelectOptionIds(field, value)}
          onChange={(ids) => save(ids.map(toWireId), asList(value))}
          disabled={disabled}
          className={QUIET_INSIDE}
        />
      );
    case "USER":
    case "USERS":
      return <PeopleFieldEditor {...props} />;
    default:
      return <TextFieldEditor {...props} />;
  }
}

function DateTimeFieldEditor({ field, value, onSave, disabled }: FieldEditorProps) {
  const { t } = useI18n();
  const stored = parseDateValue(value);
  const day = toDateInputValue(stored);
  const save = (next: number | null) => void onSave(next).catch(() => {});
  const saveAt = (dayText: string, timeText: string) => {
    const next = combineLocalDateTime(dayText, timeText || "00:00");
    if (next !== null) save(next);
  };
  return (
    <div className="flex min-w-0 flex-1 items-center gap-x-1.5 md:flex-wrap">
      <DateField
        value={day}
        onChange={(picked) => saveAt(picked, toTimeInputValue(stored))}
        placeholder={t("Дата")}
        disabled={disabled}
        className={`${QUIET_DATE} md:basis-full`}
      />
      {stored !== null && (
        <Input
          // A browser tells half of a typed time too; it is saved when the field is left.
          key={stored}
          type="time"
          aria-label={`${field.name}: ${t("Время")}`}
          defaultValue={toTimeInputValue(stored)}
          disabled={disabled}
          onBlur={({ target }) => target.value !== toTimeInputValue(stored) && saveAt(day, target.value)}
          className={`${QUIET_FIELD} w-fit`}
        />
      )}
      {stored !== null && !disabled && <ClearButton onClick={() => save(null)} />}
    </div>
  );
}

function TextFieldEditor({ field, value, onSave, disabled }: FieldEditorProps) {
  const { t } = useI18n();
  const [typed, setTyped] = useState<string | null>(null);
  /** What the first letter was typed upon; null once something was saved, since then any text is a change. */
  const before = useRef<string | null>(null);
  const isSaving = useRef(false);
  const stored = inputTextOf(value);
  const next = toStoredText(field.type, typed ?? stored);
  const save = async () => {
    if (typed === null || next === undefined || isSaving.current) return;
    // Somebody else may have filled the field meanwhile: what wasn't changed here must not undo that.
    if (typed === before.current) return setTyped(null);
    before.current = null;
    isSaving.current = true;
    try {
      await onSave(next);
      // Whoever types on meanwhile keeps that too.
      setTyped((now) => (now === typed ? null : now));
    } catch {
      // The text stays in the field, to be tried again.
    }
    isSaving.current = false;
  };
  return (
    <>
      <Input
        inputMode={field.type === "NUMBER" ? "decimal" : undefined}
        aria-invalid={next === undefined || undefined}
        aria-label={field.name}
        placeholder="—"
        value={typed ?? stored}
        disabled={disabled}
        onChange={({ target }) => {
          if (typed === null) before.current = stored;
          setTyped(target.value);
        }}
        onBlur={() => void save()}
        onKeyDown={(event) => {
          if (event.nativeEvent.isComposing) return;
          if (event.key === "Enter") void save();
          if (event.key !== "Escape" || typed === null) return;
          // Only takes the text back: the details stay open.
          event.stopPropagation();
          setTyped(null);
        }}
        className={`${QUIET_FIELD} h-8`}
      />
      {field.type === "LINK" && isHttpUrl(stored) && (
        <a
          href={stored}
          target="_blank"
          rel="noreferrer"
          aria-label={t("Открыть ссылку")}
          title={stored}
          className="rounded-sm p-1 text-muted-foreground outline-none hover:text-primary focus-visible:focus-ring"
        >
          <ExternalLink aria-hidden className="size-3.5" />
        </a>
      )}
    </>
  );
}

function ClearButton({ onClick }: { onClick: () => void }) {
  const { t } = useI18n();
  return (
    <TooltipIconButton
      size="icon-xs"
      tooltip={t("Убрать")}
      onClick={onClick}
      className="row-action text-muted-foreground"
    >
      <X aria-hidden />
    </TooltipIconButton>
  );
}
