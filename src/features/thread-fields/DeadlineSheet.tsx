/*
 * Lets a day and a time be picked in a bottom sheet, with the calendar loaded separately.
 * DeadlineSheet supplies the sheet and its wording and passes the rest to DateTimeForm, whose
 * draft lives in useDateTimeEdit until apply sends it. Cancelling calls the sheet's onClose
 * without applying the draft.
 */
import { LoaderCircle } from "lucide-react";
import { useId } from "react";
import { startOfLocalDay, toDateInputValue } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Button } from "@/shared/ui/Button";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { FieldSheet, type FieldSheetProps } from "./FieldSheet";
import { type DateTimeEditProps, useDateTimeEdit } from "./useDateTimeEdit";

/**
 * Comes through a dynamic import, so the calendar's code isn't part of this module. The skeleton
 * takes its place until it has loaded.
 */
const Calendar = lazyAfterStart(
  () => import("@/shared/ui/pickers/Calendar"),
  () => <Skeleton className="h-90" />,
);

interface DeadlineSheetProps extends FieldSheetProps {
  /**
   * Null when no day is set, and then the form has no button to clear it.
   */
  deadline: number | null;
  onApply: DateTimeEditProps["onApply"];
  /**
   * Both texts fall back to those of the deadline. StreamFieldsBlock passes its own, as it opens
   * this sheet for the start date too.
   */
  label?: string;
  clearLabel?: string;
}

/** Sets a day with a time: the deadline, or another one that is named. */
export function DeadlineSheet({ deadline, onApply, label, clearLabel, ...sheet }: DeadlineSheetProps) {
  const { t } = useI18n();
  return (
    <FieldSheet {...sheet} caption={label ?? t("Дедлайн")}>
      <DateTimeForm
        value={deadline}
        defaultTime="23:59"
        onApply={onApply}
        onDone={sheet.onClose}
        clearLabel={clearLabel ?? t("Убрать дедлайн")}
      />
    </FieldSheet>
  );
}

/** Days as large as a fingertip, over the whole width. */
const LARGE_CALENDAR =
  "[&>div]:w-full [&_td>button]:size-11 [&_td>button]:rounded-full [&_td>button]:text-base [&_th]:h-7 [&>div>div>button]:size-11";

/**
 * Disabling the fieldset while a save runs disables every control in it, the calendar's buttons
 * and Cancel included, so the buttons here need no isSaving check of their own. Saving needs both
 * a chosen time and a change, while clearing is offered just where a value exists.
 */
function DateTimeForm({ clearLabel, ...props }: DateTimeEditProps & { clearLabel: string }) {
  const { t } = useI18n();
  const timeId = useId();
  // The day is kept as the text of a date input: startOfLocalDay turns it into what the calendar
  // marks, and toDateInputValue turns a picked day back into that text.
  const { day, setDay, time, setTime, chosen, isChanged, error, isSaving, apply } = useDateTimeEdit(props);
  return (
    <fieldset disabled={isSaving} className="flex flex-col px-4">
      <div className={LARGE_CALENDAR}>
        <Calendar
          selectedDay={startOfLocalDay(day)}
          onSelect={(picked) => setDay(toDateInputValue(picked))}
        />
      </div>
      <label htmlFor={timeId} className="mt-2 flex h-13 items-center justify-between border-t text-base">
        {t("Время")}
        <input
          id={timeId}
          type="time"
          value={time}
          onChange={({ target }) => setTime(target.value)}
          className="h-9 rounded-lg bg-accent px-3 font-medium tabular-nums outline-none focus-visible:focus-field"
        />
      </label>
      {props.value !== null && (
        <button
          type="button"
          onClick={() => void apply(null)}
          className="flex h-12 items-center border-t text-base text-muted-foreground outline-none focus-visible:focus-ring"
        >
          {clearLabel}
        </button>
      )}
      {error && (
        <p role="alert" className="py-1 text-destructive text-ui">
          {error}
        </p>
      )}
      <div className="mt-2 grid grid-cols-2 gap-2">
        <Button size="lg" variant="secondary" onClick={props.onDone}>
          {t("Отмена")}
        </Button>
        <Button
          size="lg"
          disabled={chosen === null || !isChanged}
          aria-busy={isSaving}
          onClick={() => void apply(chosen)}
        >
          {isSaving && <LoaderCircle aria-hidden className="animate-spin" />}
          {isSaving ? t("Сохранение...") : t("Сохранить")}
        </Button>
      </div>
    </fieldset>
  );
}
