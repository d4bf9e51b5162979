/*
 * Draws six weeks around the month of currentDay and reports a clicked day through onSelect. Days
 * are timestamps of local midnight throughout, so they can be compared as plain numbers. The
 * selected day belongs to the caller and only sets where currentDay starts; keys and month buttons
 * move currentDay without selecting anything. The one button with tabIndex 0 is the current day,
 * which is how the focus finds it after a move.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { LANGUAGES } from "@/shared/lib/i18n/languages";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { mergeClassNames } from "../mergeClassNames";

const DAYS_IN_WEEK = 7;
/**
 * Six rows fit every month: with 31 days and six leading days from the month before, 37 cells are
 * needed, more than five rows hold.
 */
const WEEKS = [0, 1, 2, 3, 4, 5];

interface CalendarProps {
  /** The local midnight of a day. */
  selectedDay: number | null;
  onSelect(day: number): void;
}

/** One month to pick a day from, by pointer or with the keys of a calendar grid. */
export default function Calendar({ selectedDay, onSelect }: CalendarProps) {
  const { t, language } = useI18n();
  const { weekStart } = LANGUAGES[language];
  // setHours returns the timestamp, so this is a number like the days in the grid.
  const today = new Date().setHours(0, 0, 0, 0);
  // The day that the keyboard stands on; the month shown is its month.
  const [currentDay, setCurrentDay] = useState(selectedDay ?? today);
  const grid = useRef<HTMLTableElement>(null);

  // The popover gives the focus to its first button, but a person came for the days.
  useEffect(() => focusCurrentDay(grid.current), []);

  const firstOfMonth = new Date(currentDay).setDate(1);
  // Goes back to the start of the week that holds the 1st. If that is a Wednesday and weeks start
  // on Monday (1), the index is 2 and the grid begins two days earlier.
  const firstShown = addDays(firstOfMonth, -weekdayIndex(firstOfMonth, weekStart));

  const moveByKey = (event: KeyboardEvent) => {
    const target = dayForKey(event, currentDay, weekStart);
    // Enter and Space pass through here, so the focused button still turns them into a click.
    if (target === null) return;
    // Otherwise the arrows and page keys would also scroll.
    event.preventDefault();
    // The new day can be in a month that isn't drawn yet.
    flushSync(() => setCurrentDay(target));
    // Has to follow the flushed render: before it, tabIndex 0 is still on the old day.
    focusCurrentDay(grid.current);
  };

  return (
    <div className="flex w-[280px] flex-col gap-2">
      <div className="flex items-center justify-between">
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={t("Предыдущий месяц")}
          onClick={() => setCurrentDay(addMonths(currentDay, -1))}
        >
          <ChevronLeft />
        </Button>
        <span aria-live="polite" className="font-medium first-letter:uppercase">
          {formatDate(firstOfMonth, { month: "long", year: "numeric" })}
        </span>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={t("Следующий месяц")}
          onClick={() => setCurrentDay(addMonths(currentDay, 1))}
        >
          <ChevronRight />
        </Button>
      </div>
      <table ref={grid} onKeyDown={moveByKey} className="w-full table-fixed border-collapse">
        <thead>
          <tr>
            {Array.from({ length: DAYS_IN_WEEK }, (_, index) => addDays(firstShown, index)).map((day) => (
              <th key={day} scope="col" className="h-8 font-normal text-muted-foreground text-xs">
                {formatDate(day, { weekday: "short" })}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {WEEKS.map((week) => (
            <tr key={week}>
              {Array.from({ length: DAYS_IN_WEEK }, (_, index) =>
                addDays(firstShown, week * DAYS_IN_WEEK + index),
              ).map((day) => (
                <td key={day} className="p-0 text-center">
                  <button
                    type="button"
                    tabIndex={day === currentDay ? 0 : -1}
                    aria-label={formatDate(day, { day: "numeric", month: "long", year: "numeric" })}
                    aria-pressed={day === selectedDay}
                    aria-current={day === today ? "date" : undefined}
                    onClick={() => onSelect(day)}
                    className={mergeClassNames(
                      "size-9 rounded-lg text-ui outline-none hover:bg-accent focus-visible:focus-ring",
                      new Date(day).getMonth() !== new Date(currentDay).getMonth() && "text-faint-foreground",
                      day === today && "font-semibold text-primary",
                      day === selectedDay &&
                        "bg-primary font-medium text-primary-foreground hover:bg-primary-hover",
                    )}
                  >
                    {new Date(day).getDate()}
                  </button>
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

const focusCurrentDay = (grid: HTMLElement | null) =>
  grid?.querySelector<HTMLElement>('button[tabindex="0"]')?.focus();

/** Not in steps of 24 hours: a day can be shorter or longer. */
const addDays = (day: number, count: number) => {
  // Counts in local calendar days, and setDate carries over the ends of months: day 31 plus 1
  // becomes the 1st of the next, and the time of day stays midnight.
  const date = new Date(day);
  return date.setDate(date.getDate() + count);
};

/** The same day of another month, or its last one. */
function addMonths(day: number, count: number): number {
  const date = new Date(day);
  const wanted = date.getDate();
  // Must come before the month changes. From 31 January, setMonth alone would aim at 31 February
  // and roll over into March.
  date.setDate(1);
  date.setMonth(date.getMonth() + count);
  // Day 0 of the following month is the last day of this one.
  const daysInMonth = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();
  // 31 January plus one month gives 28 February, or 29 in a leap year.
  return date.setDate(Math.min(wanted, daysInMonth));
}

/**
 * Position of a day in its week, 0 to 6. Adding 7 keeps the remainder from going negative: Sunday
 * (0) in a week from Monday (1) gives (0 - 1 + 7) % 7 = 6.
 */
const weekdayIndex = (day: number, weekStart: number) =>
  (new Date(day).getDay() - weekStart + DAYS_IN_WEEK) % DAYS_IN_WEEK;

/**
 * Null means that the key isn't one of the grid's. The result may lie in another month, which the
 * caller then shows.
 */
function dayForKey({ key }: KeyboardEvent, day: number, weekStart: number): number | null {
  switch (key) {
    case "ArrowLeft":
      return addDays(day, -1);
    case "ArrowRight":
      return addDays(day, 1);
    case "ArrowUp":
      return addDays(day, -DAYS_IN_WEEK);
    case "ArrowDown":
      return addDays(day, DAYS_IN_WEEK);
    case "PageUp":
      return addMonths(day, -1);
    case "PageDown":
      return addMonths(day, 1);
    case "Home":
      return addDays(day, -weekdayIndex(day, weekStart));
    case "End":
      // For a Wednesday in a week from Monday the index is 2, so 7 - 1 - 2 = 4 days on is Sunday.
      return addDays(day, DAYS_IN_WEEK - 1 - weekdayIndex(day, weekStart));
    default:
      return null;
  }
}
