const MONTHS = {
  long: "yanvar fevral mart aprel may iyun iyul avgust sentabr oktabr noyabr dekabr".split(" "),
  short: "yan fev mar apr may iyn iyl avg sen okt noy dek".split(" "),
};
const WEEKDAYS = {
  long: "yakshanba dushanba seshanba chorshanba payshanba juma shanba".split(" "),
  short: "Yak Dush Sesh Chor Pay Jum Shan".split(" "),
};
const ENGLISH_WEEKDAYS = "Sun Mon Tue Wed Thu Fri Sat".split(" ");

const DATE_STYLES: Partial<Record<string, Intl.DateTimeFormatOptions>> = {
  full: { weekday: "long", day: "numeric", month: "long", year: "numeric" },
  long: { day: "numeric", month: "long", year: "numeric" },
  medium: { day: "numeric", month: "short", year: "numeric" },
};

/** Latin-script Uzbek for browsers without its names; null where the browser's own format will do. */
export function formatUzbekDate(
  date: Date | number,
  options: Intl.DateTimeFormatOptions,
  locale: string,
): string | null {
  const fields = options.dateStyle ? DATE_STYLES[options.dateStyle] : options;
  if (!fields || fields.era) return null;
  const monthForm = namedForm(fields.month);
  const weekdayForm = namedForm(fields.weekday);
  const isWeekdayOnly = weekdayForm && !fields.day && !fields.month && !fields.year;
  if (!monthForm && !isWeekdayOnly) return null;

  const calendar = readCalendar(date, options.timeZone);
  const texts = [
    weekdayForm && WEEKDAYS[weekdayForm][calendar.weekday],
    monthForm && dayText(calendar, fields, MONTHS[monthForm][calendar.month - 1] ?? ""),
    timeText(date, options, locale),
  ];
  return texts.filter(Boolean).join(", ");
}

const namedForm = (form: string | undefined) => (form === "long" || form === "short" ? form : null);

type Calendar = ReturnType<typeof readCalendar>;

function readCalendar(date: Date | number, timeZone: string | undefined) {
  const parts = new Intl.DateTimeFormat("en-US", {
    timeZone,
    year: "numeric",
    month: "numeric",
    day: "numeric",
    weekday: "short",
  }).formatToParts(date);
  const read = (type: string) => parts.find((part) => part.type === type)?.value ?? "";
  return {
    year: read("year"),
    month: Number(read("month")),
    day: read("day"),
    weekday: ENGLISH_WEEKDAYS.indexOf(read("weekday")),
  };
}

function dayText({ day, year }: Calendar, fields: Intl.DateTimeFormatOptions, month: string): string {
  const shownYear = fields.year && (fields.year === "2-digit" ? year.slice(-2) : year);
  if (fields.day) {
    const shownDay = fields.day === "2-digit" ? day.padStart(2, "0") : day;
    return `${shownDay}-${month}${shownYear ? `, ${shownYear}` : ""}`;
  }
  return shownYear ? `${month}, ${shownYear}` : month.charAt(0).toUpperCase() + month.slice(1);
}

function timeText(date: Date | number, options: Intl.DateTimeFormatOptions, locale: string): string | null {
  const { timeStyle, timeZone, hour, minute, second } = options;
  if (timeStyle) return new Intl.DateTimeFormat(locale, { timeStyle, timeZone }).format(date);
  if (!hour && !minute && !second) return null;
  const { fractionalSecondDigits, hour12, hourCycle, dayPeriod, timeZoneName } = options;
  const fields = {
    timeZone,
    hour,
    minute,
    second,
    fractionalSecondDigits,
    hour12,
    hourCycle,
    dayPeriod,
    timeZoneName,
  };
  return new Intl.DateTimeFormat(locale, fields).format(date);
}
