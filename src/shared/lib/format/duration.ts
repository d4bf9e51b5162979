export const twoDigits = (value: number) => String(value).padStart(2, "0");

const wholeSeconds = (seconds: number) => (Number.isFinite(seconds) ? Math.max(0, seconds) : 0);

/** A running clock: "05:07", "1:02:05". */
export function formatDurationClock(ms: number): string {
  const total = wholeSeconds(Math.floor(ms / 1000));
  const hours = Math.floor(total / 3600);
  const clock = `${twoDigits(Math.floor(total / 60) % 60)}:${twoDigits(total % 60)}`;
  return hours ? `${hours}:${clock}` : clock;
}

/** A length: "5:07", "1:02:05". */
export function formatSpanTime(ms: number): string {
  return formatDurationClock(ms).replace(/^0(?=\d)/, "");
}

/** A recording, in seconds; its minutes don't turn into hours: "0:07", "75:00". */
export function formatRecordingDuration(seconds: number): string {
  const total = wholeSeconds(Math.round(seconds));
  return `${Math.floor(total / 60)}:${twoDigits(total % 60)}`;
}
