/*
 * Shows a day field, a time field and a save button in a form, while useDateTimeEdit holds the
 * draft, the error and the saving state. Saving and clearing both go through its apply, the first
 * with the chosen time and the second with null.
 */
import { LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { DateField } from "@/shared/ui/pickers/DateField";
import { type DateTimeEditProps, useDateTimeEdit } from "./useDateTimeEdit";

/** Sets a day with a time, from a popover. */
export function DateTimeEditor({ clearLabel, ...props }: DateTimeEditProps & { clearLabel: string }) {
  const { t } = useI18n();
  // Everything but the label goes to the hook, onDone included, so nothing here calls onDone
  // itself.
  const { day, setDay, time, setTime, chosen, error, isSaving, apply } = useDateTimeEdit(props);
  return (
    <form
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // The button is disabled in the same cases, but a form can also be submitted from code, as
        // the test does with requestSubmit. The check keeps a missing choice or a second save from
        // reaching apply.
        if (chosen !== null && !isSaving) void apply(chosen);
      }}
      className="flex flex-col gap-2.5"
    >
      <div className="grid grid-cols-[1fr_auto] gap-2">
        <DateField value={day} onChange={setDay} disabled={isSaving} />
        <Input
          type="time"
          aria-label={t("Время")}
          value={time}
          disabled={isSaving}
          onChange={({ target }) => setTime(target.value)}
        />
      </div>
      {error && (
        <p role="alert" className="text-destructive text-xs">
          {error}
        </p>
      )}
      <div className="flex justify-between">
        {props.value !== null && (
          <Button
            variant="ghost"
            disabled={isSaving}
            onClick={() => void apply(null)}
            className="-ms-1 px-2 text-muted-foreground"
          >
            {clearLabel}
          </Button>
        )}
        <Button type="submit" disabled={chosen === null || isSaving} aria-busy={isSaving} className="ms-auto">
          {isSaving && <LoaderCircle aria-hidden className="animate-spin" />}
          {isSaving ? t("Сохранение...") : t("Сохранить")}
        </Button>
      </div>
    </form>
  );
}
