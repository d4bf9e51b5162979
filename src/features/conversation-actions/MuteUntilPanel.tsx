import { ChevronLeft } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { combineLocalDateTime, toDateInputValue, toTimeInputValue } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { focusQuietly } from "./MutePresets";
import { isForever } from "./mute";

interface MuteUntilPanelProps {
  mutedUntil: number | null;
  onBack(): void;
  onSubmit(mutedUntil: number): void;
}

const HOUR_MS = 3_600_000;

/** In place of the ready periods: a day and a time of one's own. */
export function MuteUntilPanel({ mutedUntil, onBack, onSubmit }: MuteUntilPanelProps) {
  const { t } = useI18n();
  const titleId = useId();
  const [start] = useState(() => {
    const soon = Date.now() + HOUR_MS;
    return mutedUntil === null || isForever(mutedUntil, Date.now()) ? soon : Math.max(mutedUntil, soon);
  });
  const [day, setDay] = useState(toDateInputValue(start));
  const [time, setTime] = useState(toTimeInputValue(start));
  const chosen = combineLocalDateTime(day, time);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (chosen !== null) onSubmit(chosen);
  };
  return (
    <form aria-labelledby={titleId} onSubmit={submit} className="flex w-72 flex-col gap-2.5 p-1">
      <div className="flex items-center gap-1">
        <Button variant="ghost" size="icon-sm" aria-label={t("Назад")} onClick={onBack}>
          <ChevronLeft aria-hidden className="rtl:rotate-180" />
        </Button>
        <span id={titleId} className="font-medium text-sm">
          {t("Без звука до")}
        </span>
      </div>
      <div className="grid grid-cols-[1fr_auto] gap-2">
        <Input
          ref={focusQuietly}
          type="date"
          aria-label={t("Дата")}
          min={toDateInputValue(Date.now())}
          value={day}
          onChange={({ target }) => setDay(target.value)}
        />
        <Input
          type="time"
          aria-label={t("Время")}
          value={time}
          onChange={({ target }) => setTime(target.value)}
        />
      </div>
      <Button type="submit" disabled={chosen === null}>
        {t("Выключить звук")}
      </Button>
    </form>
  );
}
