const SOCKET_BACKOFF_MS = [1000, 2000, 4000, 8000, 16_000, 30_000] as const;

/** Up to twice as long, so that many clients don't all come back in the same moment after an outage. */
export const withJitter = (ms: number) => ms + Math.floor(Math.random() * ms);

/** For the first try, the second … */
export const retryDelayMs = (tries: number) => withJitter(SOCKET_BACKOFF_MS[tries - 1] ?? 30_000);
