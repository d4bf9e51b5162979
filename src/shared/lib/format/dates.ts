import { formatDate } from "../i18n/formatDate";
import { getIntlLocale, translate } from "../i18n/translate";
import { toTimestampMs } from "../time";
import { twoDigits } from "./duration";

const DAY_MS = 86_400_000;
const WEEKDAYS = ["Вс", "Пн", "Вт", "Ср", "Чт", "Пт", "Сб"];
const MONTHS = ["янв", "фев", "мар", "апр", "мая", "июн", "июл", "авг", "сен", "окт", "ноя", "дек"];

/** The local time of day: "09:05". */
export function formatClockTime(time: number, inSeconds = false): string {
  const date = new Date(inSeconds ? time * 1000 : time);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** The time of a list row: "09:05", "Вчера", "Пн", "5 мар", "5 мар 25"; empty without a time. */
export function formatListTimestamp(time: number | null | undefined, now = Date.now()): string {
  if (!time) return "";
  const days = calendarDayDiff(now, time);
  if (days <= 0) return formatClockTime(time);
  if (days === 1) return translate("Вчера");
  const date = new Date(time);
  if (days < 7) return translate(WEEKDAYS[date.getDay()] ?? "");
  const isThisYear = date.getFullYear() === new Date(now).getFullYear();
  return isThisYear
    ? formatDayAndMonth(date)
    : `${formatDayAndMonth(date)} ${twoDigits(date.getFullYear() % 100)}`;
}

/** "5 мар". */
export const formatDayAndMonth = (date: Date) =>
  `${date.getDate()} ${translate(MONTHS[date.getMonth()] ?? "")}`;

/** "05.03.2026, 09:05"; empty without a valid time. */
export function formatDateTimeFull(time: number | null | undefined, locale = getIntlLocale()): string {
  if (!isValidTime(time)) return "";
  return new Intl.DateTimeFormat(locale, {
    day: "2-digit",
    month: "2-digit",
    year: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  }).format(time);
}

/** "05.03.2026" in every language. */
export function formatDayMonthYear(time: number): string {
  const date = new Date(time);
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`;
}

/** "5 марта"; with the year when it isn't this one. */
export function formatBillingDate(time: number, now = Date.now()): string {
  const isThisYear = new Date(time).getFullYear() === new Date(now).getFullYear();
  return formatDate(time, { day: "numeric", month: "long", year: isThisYear ? undefined : "numeric" });
}

const MAIL_DATE = {
  day: "numeric",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
} as const;

/** Always in Russian, whatever the interface language; null without a valid time. */
export function formatAttachmentDate(createdAt: number | null | undefined): string | null {
  const time = toTimestampMs(createdAt);
  return time && isValidTime(time) ? new Intl.DateTimeFormat("ru-RU", MAIL_DATE).format(time) : null;
}

/** How many midnights lie between two times, `a` minus `b`; an hour lost or won in spring and autumn is no matter. */
export function calendarDayDiff(a: number, b: number): number {
  return Math.round((new Date(a).setHours(0, 0, 0, 0) - new Date(b).setHours(0, 0, 0, 0)) / DAY_MS);
}

/** For a date input: "2026-03-05"; empty without a valid time. */
export function toDateInputValue(time: number | null | undefined): string {
  if (!isValidTime(time)) return "";
  const date = new Date(time);
  const year = String(date.getFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** For a time input: "09:05"; empty without a valid time. */
export const toTimeInputValue = (time: number | null | undefined) =>
  isValidTime(time) ? formatClockTime(time) : "";

/** What a date and a time input say together; null when either doesn't name a real day or time. */
export function combineLocalDateTime(dateText: string, timeText: string): number | null {
  const day = startOfLocalDay(dateText);
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(timeText) ?? [];
  if (day === null || !hours || !minutes || Number(hours) > 23 || Number(minutes) > 59) return null;
  return new Date(day).setHours(Number(hours), Number(minutes));
}

export function startOfLocalDay(dateText: string): number | null {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(dateText) ?? [];
  if (!year || !month || !day) return null;
  const date = new Date(0);
  date.setFullYear(Number(year), Number(month) - 1, Number(day));
  date.setHours(0, 0, 0, 0);
  // 30 February would become 2 March.
  return toDateInputValue(date.getTime()) === dateText ? date.getTime() : null;
}

export function endOfLocalDay(dateText: string): number | null {
  const start = startOfLocalDay(dateText);
  return start === null ? null : new Date(start).setHours(23, 59, 59, 999);
}

/**
 * How a day without a time is kept: as its noon, which lies in the same day for readers up to 11 hours away. The
 * millisecond tells it from a noon that was chosen.
 */
export function noonOfLocalDay(dateText: string): number | null {
  const start = startOfLocalDay(dateText);
  return start === null ? null : new Date(start).setHours(12, 0, 0, 1);
}

/** Whether only the day was chosen. Older days are kept as their first moment. */
export const isWholeDay = (time: number) => time % 60_000 === 1 || formatClockTime(time) === "00:00";

function isValidTime(time: number | null | undefined): time is number {
  return typeof time === "number" && !Number.isNaN(new Date(time).getTime());
}
