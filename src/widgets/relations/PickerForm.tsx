/*
 * Gives the forms of the pickers their shared frame and their select field. PickerForm lays out
 * the caption, the fields and the buttons, and calls onSubmit only when the parent says that the
 * input is ready. OptionSelect turns a list of options into a select whose value the parent holds.
 * Neither keeps state.
 */
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";

interface PickerFormProps {
  caption: string;
  submitText: string;
  /**
   * Worked out by the parent, which also counts a pending change as not ready.
   */
  isReady: boolean;
  /** Missing where another form beside this one leads back. */
  onBack?: () => void;
  onSubmit: () => void;
  children: ReactNode;
}

/** A step of the picker in which something is put together before it is added. */
export function PickerForm({ caption, submitText, isReady, onBack, onSubmit, children }: PickerFormProps) {
  const { t } = useI18n();
  return (
    <form
      className="flex flex-col gap-2.5 p-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Checked here too, so that submitting depends on isReady and not just on the button being
        // disabled.
        if (isReady) onSubmit();
      }}
    >
      <p className="font-medium text-sm">{caption}</p>
      {children}
      <div className="flex justify-end gap-2 max-md:*:h-touch">
        {onBack && (
          <Button variant="ghost" onClick={onBack}>
            {t("Назад")}
          </Button>
        )}
        <Button type="submit" disabled={!isReady}>
          {submitText}
        </Button>
      </div>
    </form>
  );
}

export interface Option {
  id: string;
  name: string;
  /** What tells it from others of the same name. */
  note?: string;
}

/**
 * The parent holds the value: a choice shows up once onChange has led to a new value prop.
 */
interface OptionSelectProps {
  options: readonly Option[];
  value: string | null;
  /** Also what the field is called. */
  placeholder: string;
  disabled?: boolean;
  onChange: (id: string | null) => void;
}

export function OptionSelect({ options, value, placeholder, disabled = false, onChange }: OptionSelectProps) {
  // The labels for the closed field, which has one line, so the note is joined to the name:
  // "General" with note "Sales" reads "General · Sales". The open list below puts the note on a
  // line of its own, and such items get a flexible height to fit both.
  const items = options.map(({ id, name, note }) => ({
    value: id,
    label: note ? `${name} · ${note}` : name,
  }));
  return (
    <Select items={items} value={value} disabled={disabled} onValueChange={onChange}>
      <SelectTrigger aria-label={placeholder} className="w-full">
        <SelectValue placeholder={placeholder} />
      </SelectTrigger>
      <SelectContent>
        {options.map(({ id, name, note }) => (
          <SelectItem key={id} value={id} className={note && "h-auto py-1 max-md:h-auto max-md:min-h-touch"}>
            <span className="flex min-w-0 flex-col">
              <span className="truncate">{name}</span>
              {note && <span className="truncate text-muted-foreground text-xs">{note}</span>}
            </span>
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
