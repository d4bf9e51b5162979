/**
 * The service writes times as seconds, milliseconds, microseconds or text, depending on who wrote the call.
 * Each reader below gives epoch milliseconds, and null for what it cannot read.
 */

const MAX_SECONDS = 1e12;

/** Positive numbers only; up to 1e12 they are seconds. */
export function toEpochMs(value: unknown): number | null {
  if (typeof value !== "number" || !Number.isFinite(value) || value <= 0) return null;
  return value > MAX_SECONDS ? value : value * 1000;
}

/** Numbers, digits written as text, and date texts. */
export function parseServerTime(value: unknown): number | null {
  if (typeof value === "number") return Number.isFinite(value) ? secondsOrMs(value) : null;
  if (typeof value !== "string" || !value) return null;
  const text = value.trim();
  return /^\d+(\.\d+)?$/.test(text) ? secondsOrMs(Number(text)) : parseDateText(text);
}

/** Any finite number (below 1e12 seconds) and date texts. */
export function toTimestampMs(value: unknown): number | null {
  if (typeof value === "number") {
    if (!Number.isFinite(value)) return null;
    return value < MAX_SECONDS ? value * 1000 : value;
  }
  return typeof value === "string" && value.trim() ? parseDateText(value) : null;
}

/** Message times, which also come in microseconds, and as text of either form. */
export function normalizeTimestampToMs(value: unknown): number | null {
  if (typeof value === "number") {
    const time = Math.floor(value > 1e14 ? value / 1000 : value > 1e11 ? value : value * 1000);
    // Whoever formats a time beyond the calendar gets an error.
    return Number.isNaN(new Date(time).getTime()) ? null : time;
  }
  const text = typeof value === "string" ? value.trim() : "";
  if (!text) return null;
  const number = Number(text);
  return Number.isFinite(number) ? normalizeTimestampToMs(number) : parseDateText(text);
}

function secondsOrMs(value: number): number {
  return Math.round(value > MAX_SECONDS ? value : value * 1000);
}

function parseDateText(text: string): number | null {
  const time = Date.parse(text);
  return Number.isNaN(time) ? null : Math.floor(time);
}
