import { CalendarDays } from "lucide-react";
import { useId, useState } from "react";
import { startOfLocalDay, toDateInputValue } from "@/shared/lib/format/dates";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { FIELD_CLASS } from "../Input";
import { mergeClassNames } from "../mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "../Popover";
import { Skeleton } from "../skeleton/Skeleton";

const Calendar = lazyAfterStart(
  () => import("./Calendar"),
  () => <Skeleton className="h-[300px] w-[280px]" />,
);

interface DateFieldProps {
  /** "2026-03-05", or empty. */
  value: string;
  onChange(value: string): void;
  label?: string;
  placeholder?: string;
  disabled?: boolean;
  className?: string;
}

export function DateField({ value, onChange, label, placeholder, disabled, className }: DateFieldProps) {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  const labelId = useId();
  const valueId = useId();
  const day = startOfLocalDay(value);

  return (
    <div className={mergeClassNames("flex min-w-0 flex-col gap-1.5", className)}>
      {label && (
        <span id={labelId} className="text-muted-foreground text-xs">
          {label}
        </span>
      )}
      <Popover open={isOpen} onOpenChange={setIsOpen}>
        <PopoverTrigger
          disabled={disabled}
          aria-labelledby={label ? `${labelId} ${valueId}` : valueId}
          className={mergeClassNames(
            FIELD_CLASS,
            "flex h-control items-center justify-between gap-2 text-start data-popup-open:focus-field",
          )}
        >
          <span id={valueId} className={mergeClassNames("truncate", day === null && "text-faint-foreground")}>
            {day === null
              ? placeholder || t("Выберите дату")
              : formatDate(day, { day: "2-digit", month: "long", year: "numeric" })}
          </span>
          <CalendarDays aria-hidden className="size-4 text-muted-foreground" />
        </PopoverTrigger>
        <PopoverContent align="start" aria-label={label || t("Выберите дату")} className="w-fit">
          <Calendar
            selectedDay={day}
            onSelect={(picked) => {
              onChange(toDateInputValue(picked));
              setIsOpen(false);
            }}
          />
        </PopoverContent>
      </Popover>
    </div>
  );
}
