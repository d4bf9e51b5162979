import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";
import { number, oneOf, type Parsed, record } from "@/shared/lib/wire/record";

const LAST_SEEN_TEXTS = {
  recently: "был(а) недавно",
  week: "был(а) на этой неделе",
  month: "был(а) в этом месяце",
  long_ago: "был(а) давно",
};

/** Every record of a person may carry them. Whoever hides the exact time shows a rough one. */
export const lastSeenFields = {
  /** Epoch ms. */
  lastSeenDate: number("last_seen_date").nullable,
  lastSeen: oneOf("recently", "week", "month", "long_ago")("last_seen").nullable,
};

export type LastSeenFields = Parsed<typeof parseLastSeenFields>;
export const parseLastSeenFields = record(lastSeenFields);

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Null for somebody online, and when nothing is known. */
export function formatLastSeen(
  { isOnline, lastSeenDate, lastSeen }: LastSeenFields & { isOnline?: boolean },
  now = Date.now(),
): string | null {
  if (isOnline) return null;
  if (typeof lastSeenDate !== "number") return lastSeen ? translate(LAST_SEEN_TEXTS[lastSeen]) : null;

  const age = now - lastSeenDate;
  if (age < MINUTE) return translate("был(а) только что");
  if (age < HOUR) return translate("был(а) {{count}} мин. назад", { count: Math.floor(age / MINUTE) });

  const seenAt = new Date(lastSeenDate);
  const time = () => formatDate(seenAt, { hour: "2-digit", minute: "2-digit" });
  if (isSameDay(seenAt, new Date(now))) return translate("был(а) сегодня в {{time}}", { time: time() });
  if (isSameDay(seenAt, new Date(now - DAY))) return translate("был(а) вчера в {{time}}", { time: time() });
  const isThisYear = seenAt.getFullYear() === new Date(now).getFullYear();
  const date = formatDate(seenAt, {
    day: "numeric",
    month: "long",
    year: isThisYear ? undefined : "numeric",
  });
  return translate("был(а) {{date}}", { date });
}

const isSameDay = (a: Date, b: Date) => a.toDateString() === b.toDateString();
