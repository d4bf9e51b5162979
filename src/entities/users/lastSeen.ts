import { getIntlLocale, translate } from "@/shared/lib/i18n/translate";
import { asRecord } from "@/shared/lib/wire/fields";

const LAST_SEEN_TEXTS = {
  recently: "был(а) недавно",
  week: "был(а) на этой неделе",
  month: "был(а) в этом месяце",
  long_ago: "был(а) давно",
};

type LastSeenBucket = keyof typeof LAST_SEEN_TEXTS;

/** Every record of a person may carry them. Who hides the exact time shows a rough one. */
export interface LastSeenFields {
  /** Epoch ms. */
  last_seen_date?: number | null;
  last_seen?: LastSeenBucket | null;
}

export function parseLastSeenFields(record: unknown): LastSeenFields {
  const { last_seen_date, last_seen } = asRecord(record) ?? {};
  const fields: LastSeenFields = {};
  if (last_seen_date === null || (typeof last_seen_date === "number" && Number.isFinite(last_seen_date))) {
    fields.last_seen_date = last_seen_date;
  }
  if (last_seen === null || isBucket(last_seen)) fields.last_seen = last_seen;
  return fields;
}

function isBucket(value: unknown): value is LastSeenBucket {
  return typeof value === "string" && Object.hasOwn(LAST_SEEN_TEXTS, value);
}

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Null for somebody online, and when nothing is known. */
export function formatLastSeen(
  { is_online, last_seen_date, last_seen }: LastSeenFields & { is_online?: boolean },
  now = Date.now(),
  locale = getIntlLocale(),
): string | null {
  if (is_online) return null;
  if (typeof last_seen_date !== "number") return last_seen ? translate(LAST_SEEN_TEXTS[last_seen]) : null;

  const age = now - last_seen_date;
  if (age < MINUTE) return translate("был(а) только что");
  if (age < HOUR) return translate("был(а) {{count}} мин. назад", { count: Math.floor(age / MINUTE) });

  const seenAt = new Date(last_seen_date);
  const time = () => seenAt.toLocaleTimeString(locale, { hour: "2-digit", minute: "2-digit" });
  if (isSameDay(seenAt, new Date(now))) return translate("был(а) сегодня в {{time}}", { time: time() });
  if (isSameDay(seenAt, new Date(now - DAY))) return translate("был(а) вчера в {{time}}", { time: time() });
  const isThisYear = seenAt.getFullYear() === new Date(now).getFullYear();
  const date = seenAt.toLocaleDateString(locale, {
    day: "numeric",
    month: "long",
    year: isThisYear ? undefined : "numeric",
  });
  return translate("был(а) {{date}}", { date });
}

const isSameDay = (a: Date, b: Date) => a.toDateString() === b.toDateString();
