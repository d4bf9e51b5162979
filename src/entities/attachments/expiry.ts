import { useEffect, useReducer } from "react";
import type { translate } from "@/shared/lib/i18n/translate";

export interface AttachmentExpiry {
  isTemporary: boolean;
  isExpired: boolean;
  remainingMs: number | null;
}

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** The last second doesn't count: a request begun in it comes too late. */
const MARGIN_MS = 1000;

/** Draws again whenever the label of the time left changes, and when the time is over. */
export function useAttachmentExpiry(expiresAt: number | null | undefined): AttachmentExpiry {
  const [, lookAgain] = useReducer((turn: number) => turn + 1, 0);
  const remainingMs = expiresAt == null ? null : expiresAt - Date.now();
  useEffect(() => {
    const delay = remainingMs === null ? null : nextExpiryLook(remainingMs);
    if (delay === null) return;
    const timer = setTimeout(lookAgain, delay);
    return () => clearTimeout(timer);
  }, [remainingMs]);

  if (remainingMs === null) return { isTemporary: false, isExpired: false, remainingMs };
  return {
    isTemporary: true,
    isExpired: remainingMs <= MARGIN_MS,
    remainingMs: Math.max(0, remainingMs),
  };
}

/** Null: it is over. */
export function nextExpiryLook(remainingMs: number): number | null {
  const untilEnd = remainingMs - MARGIN_MS;
  if (untilEnd <= 0) return null;
  const step = remainingMs > HOUR_MS ? HOUR_MS : MINUTE_MS;
  return Math.min(remainingMs % step || step, untilEnd) + 50;
}

export function formatAttachmentTimeLeft(remainingMs: number, t: typeof translate): string {
  if (remainingMs >= HOUR_MS) return t("{{hours}} ч", { hours: Math.floor(remainingMs / HOUR_MS) });
  return t("{{minutes}} мин", { minutes: Math.max(1, Math.ceil(remainingMs / MINUTE_MS)) });
}

export function isAttachmentExpiringSoon(remainingMs: number | null): boolean {
  return remainingMs !== null && remainingMs < HOUR_MS;
}
