import { useState } from "react";
import { combineLocalDateTime, toDateInputValue, toTimeInputValue } from "@/shared/lib/format/dates";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";

export interface DateTimeEditProps {
  /** Null while nothing is set: then today is offered, at `defaultTime`. */
  value: number | null;
  defaultTime: string;
  /** Null clears it. */
  onApply: (value: number | null) => Promise<void> | void;
  onDone: () => void;
}

/**
 * A day and a time that are being changed; a failed save leaves them as they were typed, also where the new value was
 * shown at once and taken back.
 */
export function useDateTimeEdit({ value, defaultTime, onApply, onDone }: DateTimeEditProps) {
  const { t } = useI18n();
  const [day, setDay] = useState(() => toDateInputValue(value ?? Date.now()));
  const [time, setTime] = useState(() => toTimeInputValue(value) || defaultTime);
  const [error, setError] = useState<string | null>(null);
  const [isSaving, setSaving] = useState(false);
  /** While it is saved, and after that failed: the value before, and the one that was sent. */
  const [known, setKnown] = useState([value]);
  // Somebody else has changed it meanwhile.
  if (!known.includes(value) && !isSaving) {
    setKnown([value]);
    setDay(toDateInputValue(value ?? Date.now()));
    setTime(toTimeInputValue(value) || defaultTime);
  }
  const chosen = combineLocalDateTime(day, time);
  return {
    day,
    setDay,
    time,
    setTime,
    error,
    isSaving,
    chosen,
    /** The fields know no seconds. */
    isChanged: value === null || chosen !== new Date(value).setSeconds(0, 0),
    async apply(next: number | null) {
      setKnown([value, next]);
      setSaving(true);
      setError(null);
      try {
        await onApply(next);
        onDone();
      } catch (error) {
        setError(failureText(error, t("Не удалось сохранить")));
      }
      setSaving(false);
    },
  };
}
