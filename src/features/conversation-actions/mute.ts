import { useEffect, useReducer } from "react";
import { isMutedNow } from "@/entities/team-overview/conversationState";
import { LONGEST_TIMER_MS } from "@/shared/lib/async/longestTimer";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
const YEAR_MS = 365 * DAY_MS;

/** The service knows no mute without an end. */
export const MUTE_PRESETS = [
  { label: "На 1 час", durationMs: HOUR_MS },
  { label: "На 8 часов", durationMs: 8 * HOUR_MS },
  { label: "На 1 день", durationMs: DAY_MS },
  { label: "На неделю", durationMs: 7 * DAY_MS },
  { label: "Навсегда", durationMs: 100 * YEAR_MS },
];

/** "Без звука до 18:30", "Без звука до 5 мар., 18:30". */
export function muteUntilLabel(mutedUntil: number, now = Date.now()): string {
  if (isForever(mutedUntil, now)) return translate("Без звука", { context: "state" });
  return translate("Без звука до {{time}}", { time: formatEnd(mutedUntil, now) });
}

/** The same beside the words "Без звука". */
export function muteUntilShortLabel(mutedUntil: number, now = Date.now()): string {
  if (isForever(mutedUntil, now)) return translate("навсегда");
  return translate("до {{time}}", { time: formatEnd(mutedUntil, now) });
}

export const isForever = (mutedUntil: number, now: number) => mutedUntil - now > YEAR_MS;

function formatEnd(mutedUntil: number, now: number): string {
  const isToday = new Date(mutedUntil).toDateString() === new Date(now).toDateString();
  const clock = formatDate(mutedUntil, { hour: "2-digit", minute: "2-digit" });
  return isToday ? clock : `${formatDate(mutedUntil, { day: "numeric", month: "short" })}, ${clock}`;
}

/** Whether it is muted now; draws again when the mute ends. */
export function useMuteState(mutedUntil: number | null): boolean {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const left = (mutedUntil ?? 0) - Date.now();
    if (left <= 0 || left > LONGEST_TIMER_MS) return;
    const timer = setTimeout(redraw, left + 50);
    return () => clearTimeout(timer);
  }, [mutedUntil]);
  return isMutedNow({ mutedUntil });
}
