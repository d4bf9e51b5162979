import { LONGEST_TIMER_MS } from "../async/longestTimer";
import { authDebugLog, errorName } from "../diagnostics/authJournal";
import { readAccessTokenExpiresAt } from "../storage/accessToken";
import { isAuthExpiredError } from "./errors";
import { refreshAccessToken } from "./refresh";
import { readRefreshToken } from "./refreshTokenStore";
import { subscribeAccessToken } from "./tokenBus";

const ACCESS_REFRESH_MIN_VALIDITY_MS = 60_000;
const ACCESS_REFRESH_MIN_DELAY_MS = 1000;
const ACCESS_REFRESH_BACKOFF_BASE_MS = 5000;
const ACCESS_REFRESH_BACKOFF_MAX_MS = 300_000;

/** Renews the access token shortly before it expires, until the returned function is called. */
export function startAccessRefreshScheduler(): () => void {
  if (typeof window === "undefined") return () => {};
  const stopped = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latestArm = 0;
  let failures = 0;
  let isSessionOver = false;

  const arm = async () => {
    clearTimeout(timer);
    latestArm++;
    const current = latestArm;
    if (isSessionOver) return;
    const refreshToken = await readRefreshToken().catch(() => null);
    const expiresAt = readAccessTokenExpiresAt();
    if (stopped.signal.aborted || current !== latestArm || !refreshToken || expiresAt === null) return;
    timer = setTimeout(renew, renewalDelay(expiresAt - Date.now(), failures));
  };

  const renew = async () => {
    authDebugLog("ACCESS_REFRESH_SCHEDULER_FIRE");
    try {
      await refreshAccessToken({ minValidityMs: ACCESS_REFRESH_MIN_VALIDITY_MS });
    } catch (error) {
      // No new timer: the next attempt waits until the page is looked at, the line is back or a token arrives.
      if (isAuthExpiredError(error)) {
        isSessionOver = true;
        authDebugLog("ACCESS_REFRESH_SCHEDULER_TERMINAL", { errorName: errorName(error) });
      } else {
        failures++;
        authDebugLog("ACCESS_REFRESH_SCHEDULER_WAIT_TRIGGER", {
          errorName: errorName(error),
          failureStreak: failures,
        });
      }
      return;
    }
    failures = 0;
    if (!stopped.signal.aborted) void arm();
  };

  const startAnew = () => {
    isSessionOver = false;
    failures = 0;
    void arm();
  };

  const { signal } = stopped;
  const unsubscribe = subscribeAccessToken(startAnew);
  window.addEventListener("storage", ({ key }) => key === "accessTokenExpiresAt" && startAnew(), { signal });
  window.addEventListener("online", arm, { signal });
  document.addEventListener("visibilitychange", () => !document.hidden && void arm(), { signal });
  void arm();

  return () => {
    stopped.abort();
    unsubscribe();
    clearTimeout(timer);
  };
}

function renewalDelay(remainingMs: number, failures: number): number {
  const backoff =
    failures === 0
      ? 0
      : Math.min(ACCESS_REFRESH_BACKOFF_BASE_MS * 2 ** (failures - 1), ACCESS_REFRESH_BACKOFF_MAX_MS);
  const delay = Math.max(ACCESS_REFRESH_MIN_DELAY_MS, backoff, remainingMs - ACCESS_REFRESH_MIN_VALIDITY_MS);
  return Math.min(delay, LONGEST_TIMER_MS);
}
