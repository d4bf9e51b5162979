import {
  calendarDayDiff,
  formatClockTime,
  formatDateTimeFull,
  formatDayAndMonth,
} from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";

export interface DeadlineLabel {
  label: string;
  tone: "default" | "overdue" | "today" | "soon";
  /** The whole of it, for a tooltip. */
  title: string;
}

/** A deadline at the last minute of a day means the day. */
const END_OF_DAY = "23:59";

/** When a chat has to be done, seen from now. */
export function deadlineLabel(deadline: number, now: number, { isDone = false } = {}): DeadlineLabel {
  const days = calendarDayDiff(deadline, now);
  const full = formatDateTimeFull(deadline);
  const clock = formatClockTime(deadline);
  const withTime = (text: string) => (clock === END_OF_DAY ? text : `${text}, ${clock}`);
  const date = shortDate(deadline, now);
  const today = withTime(translate("Сегодня"));
  const titled = (text: string) => `${text} · ${full}`;
  const inDays = (count: number) => translate("{{count}} день", { count });

  if (isDone) return { label: days === 0 ? today : date, tone: "default", title: full };
  if (deadline < now) {
    const late = days === 0 ? translate("Просрочен сегодня") : overdueBy(inDays(-days));
    return { label: days === 0 ? today : withTime(date), tone: "overdue", title: titled(late) };
  }
  if (days === 0) return { label: today, tone: "today", title: titled(translate("Дедлайн сегодня")) };
  if (days === 1) {
    const label = withTime(translate("Завтра"));
    return { label, tone: "soon", title: titled(translate("Дедлайн завтра")) };
  }
  const title = titled(translate("Через {{days}}", { days: inDays(days) }));
  return { label: date, tone: days < 7 ? "soon" : "default", title };
}

const overdueBy = (days: string) => translate("Просрочен на {{days}}", { days });

/** "5 мар", "5 мар 2025". */
function shortDate(time: number, now: number): string {
  const date = new Date(time);
  const day = formatDayAndMonth(date);
  const year = date.getFullYear();
  return year === new Date(now).getFullYear() ? day : `${day} ${year}`;
}
